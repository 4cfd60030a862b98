/** The reactions that a message can get, in the order in which they are offered. */
export const REACTIONS = ['👍', '❤️', '😂', '😮', '😢', '🙏'] as const;
