/** On the administration's pages the settings are the administrator's own, whoever else is signed in on this device. */
export function zuntSessionHeaders({ pathname, search }: { pathname: string; search: string } = location): Record<string, string> {
  const query = new URLSearchParams(search);
  const isAdmin = pathname.startsWith('/admin') || (query.get('embed') === 'contacts' && query.get('as') === 'admin');
  return { 'Content-Type': 'application/json', ...(isAdmin && { 'X-Zunt-Session': 'admin' }) };
}
