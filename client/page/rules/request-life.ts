/**
 * How long the server knows what came of a request, and a device the id of one whose answer was lost. Devices that were offline for weeks
 * send what waited on them.
 */
export const ANSWERS_KEPT_MS = 60 * 24 * 3600_000;
