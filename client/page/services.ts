/**
 * What the subsystems of a page offer each other. Each adds its own entry here by declaration merging in its `services.ts` and
 * fills it when it is installed; where a subsystem is not on the page, its entry is absent.
 */
export interface Services {}

export const services: Partial<Services> = {};
