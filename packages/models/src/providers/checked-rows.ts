import type { CheckAnswer, Connection, ProviderDef } from './types.ts'

/** The row of a definition that has none yet. */
export function probeOf({ id, name, tier }: ProviderDef, at: number): Connection {
  return {
    id,
    provider: id,
    name,
    state: 'connected',
    key: false,
    free: tier === 'free',
    money: { kind: 'none' },
    at,
  }
}

/** The row after a check that answered at this time. */
export function checkedRow(
  { error: _, ...row }: Connection,
  { money, listed, version, who, address }: CheckAnswer,
  checkedAt: number,
): Connection {
  return {
    ...row,
    state: 'connected',
    money,
    checkedAt,
    ...(listed !== undefined && { listed }),
    ...(version !== undefined && { version }),
    ...(who !== undefined && { who }),
    ...(address !== undefined && { address }),
  }
}
