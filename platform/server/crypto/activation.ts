// Which digital assets members may add and send, and on which networks. What is halted stays where it is held.
import { type ActivatedNetwork, type ActivationEntry, NETWORKS, type RegisteredAsset } from '#bank/rules/crypto-records.ts';
import { changesBetween } from '#page/rules/record-changes.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { merged } from '../base/requests/record-changes.ts';
import { ASSETS, OWN_ASSETS } from './markets.ts';

export const activationTables = `
  create table crypto_halted (symbol text primary key);
  create table crypto_networks (symbol text not null, network text not null, contract text not null, enabled integer not null,
    primary key (symbol, network));`;

/** Members may add every currency that staff have not taken from the list. */
export const acceptanceTables = 'create table crypto_unaccepted (symbol text primary key);';
export const isAccepted = (database: Database, symbol: string): boolean =>
  !row(database, 'select symbol from crypto_unaccepted where symbol = ?', symbol);

export function accept(database: Database, id: string, accepted: boolean): boolean {
  const { symbol } = assetOf(id);
  if (accepted) run(database, 'delete from crypto_unaccepted where symbol = ?', symbol);
  else run(database, 'insert into crypto_unaccepted values (?) on conflict do nothing', symbol);
  return accepted;
}

export const symbolOf = (id: string): string => id.replace(/^coinapi:/, '');
const assetOf = (id: string): (typeof ASSETS)[number] =>
  ASSETS.find(({ symbol }) => symbol === symbolOf(id)) ?? refuse(404, 'This asset is not registered.');

export const isHalted = (database: Database, symbol: string): boolean =>
  !!row(database, 'select symbol from crypto_halted where symbol = ?', symbol);

export function refuseHalted(database: Database, symbol: string): void {
  if (isHalted(database, symbol)) refuse(409, `${symbol} is halted for now. What is held of it stays in the account.`);
}

export function activate(database: Database, id: string, on: boolean): boolean {
  const { symbol } = assetOf(id);
  if (on) run(database, 'delete from crypto_halted where symbol = ?', symbol);
  else run(database, 'insert into crypto_halted values (?) on conflict do nothing', symbol);
  return on;
}

/** As the market lists them, and as staff have set them since. */
function networksOf(database: Database, { symbol, networks }: (typeof ASSETS)[number]): ActivatedNetwork[] {
  const set = rows<{ network: string; contract: string; enabled: number }>(
    database,
    'select network, contract, enabled from crypto_networks where symbol = ? order by rowid',
    symbol,
  ).map((one) => ({ ...one, enabled: !!one.enabled }));
  const usual = networks.map((network) => set.find((one) => one.network === network) ?? { network, contract: '', enabled: true });
  return [...usual, ...set.filter(({ network }) => !networks.includes(network))];
}

/** On which a member may add it. */
export const openNetworks = (database: Database, asset: (typeof ASSETS)[number]): string[] =>
  networksOf(database, asset).flatMap(({ network, enabled }) => (enabled ? [network] : []));

export const registeredAssets = (database: Database): RegisteredAsset[] =>
  ASSETS.map((asset) => {
    const active = !isHalted(database, asset.symbol);
    return {
      id: `coinapi:${asset.symbol}`,
      symbol: asset.symbol,
      name: asset.name,
      network: openNetworks(database, asset).join(', '),
      status: active ? 'listed' : 'halted',
      active,
    };
  });

const entryOf = (database: Database, asset: (typeof ASSETS)[number]): ActivationEntry => ({
  id: `coinapi:${asset.symbol}`,
  symbol: asset.symbol,
  name: asset.name,
  ownAsset: OWN_ASSETS.includes(asset),
  networks: networksOf(database, asset),
});
export const activationEntries = (database: Database): ActivationEntry[] => ASSETS.slice(0, 100).map((asset) => entryOf(database, asset));

const UNSET = { contract: '', enabled: false };

/** What a colleague has set meanwhile, and `seen` shows as left alone, stays. */
export function setNetwork(database: Database, id: string, { network, ...wish }: ActivatedNetwork, seen?: typeof UNSET): ActivationEntry {
  const asset = assetOf(id);
  if (!NETWORKS.includes(network)) refuse(400, 'Select a network.');
  const { network: _, ...now } = networksOf(database, asset).find((one) => one.network === network) ?? { network, ...UNSET };
  const { contract, enabled } = merged(now, changesBetween(seen ?? now, { ...wish, contract: wish.contract.trim() }));
  run(
    database,
    `insert into crypto_networks values (?, ?, ?, ?) on conflict do update set contract = excluded.contract, enabled = excluded.enabled`,
    asset.symbol,
    network,
    contract,
    Number(enabled),
  );
  return entryOf(database, asset);
}
