/** True once when an installed app was opened from its icon and its chats have not been opened in this window yet. */
export function appStarting(): boolean {
  const { classList } = document.documentElement;
  if (!classList.contains('app-starting')) return false;
  classList.remove('app-starting');
  try {
    sessionStorage.setItem('zuntAppStarted', '1');
    return true;
  } catch {
    return false;
  }
}
