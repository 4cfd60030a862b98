/** Where the answer to a sign-in leads: a member lands in their own office. */
export const home = (redirect: string): string => (redirect === '/?app=1' ? '/office' : redirect);
