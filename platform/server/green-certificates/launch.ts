/** Where a project's presentation is kept, and how large it may be. */
export const LAUNCH = { api: '/marketplace/api/launch', max: 20 * 1024 * 1024, membership: '/marketplace/membership' };
