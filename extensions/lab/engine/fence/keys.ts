import { notBuilt } from '../state/not-built.ts'
import type { KeyRow, NewKey } from '../types/bench.ts'

/** The trimmed name, when a key may be called so; else throws 400. */
export function keyName(name: string): string {
  return notBuilt('keyName', name)
}

/** Keeps a key in the keychain, and writes down that it is there. */
export async function keepKey(experiment: string, key: NewKey): Promise<KeyRow> {
  return notBuilt('keepKey', experiment, key)
}

export function keysOf(experiment: string): KeyRow[] {
  return notBuilt('keysOf', experiment)
}

export function hasKey(experiment: string, name: string): boolean {
  return keysOf(experiment).some((key) => key.name === name)
}

/** The experiment’s keys as its runs get them. */
export async function keyEnv(experiment: string): Promise<Record<string, string>> {
  return notBuilt('keyEnv', experiment)
}

/** Takes them out of the keychain: a new experiment may get the id of one that was deleted. */
export async function forgetKeys(experiment: string): Promise<void> {
  return notBuilt('forgetKeys', experiment)
}

export async function forgetAllKeys(): Promise<void> {
  return notBuilt('forgetAllKeys')
}
