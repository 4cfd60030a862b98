import { installSignIn } from './install-sign-in.ts';

installSignIn({
  secondStep: async (...asked) => (await import('./second-step.ts')).secondStep(...asked),
  changePassword: async (...asked) => (await import('./forced-password.ts')).changePassword(...asked),
});
