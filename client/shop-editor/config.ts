// What the server says of this shop's editor, read once.
import type { RoraZaderodConfig } from './rules/answers.ts';
import { nameKey, type ShopBlock } from './rules/record.ts';

export const config = JSON.parse(document.getElementById('peConfig')?.textContent || '{}') as RoraZaderodConfig;

/** A tool's label wins over a type's. */
export const LABEL: Readonly<Record<string, string>> = Object.fromEntries([...(config.types ?? []), ...(config.tools ?? [])]);

/** A block's name, as the tools call it. */
export const named = (block: ShopBlock): string => LABEL[nameKey(block)] ?? '';
