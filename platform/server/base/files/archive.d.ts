/** What a ZIP archive holds, in its own order; nothing for other files. `read` fails when a file is larger than `most` or broken. */
declare function filesIn(bytes: Uint8Array): Generator<{ name: string; read(most: number): Uint8Array }>;

export { filesIn };
