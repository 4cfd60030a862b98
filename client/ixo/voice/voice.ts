// One switch for his ear and his voice. Off at every page start; nobody but the person turns it on.
import { ixoSpeechLocale } from '../rules/languages.ts';

export const voice = {
  active: false,
  /** The language of the conversation, in which he hears and speaks. */
  locale: ixoSpeechLocale(navigator.language),
};
