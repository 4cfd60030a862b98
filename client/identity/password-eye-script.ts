import { installPasswordEye } from './password-eye.ts';

installPasswordEye();
