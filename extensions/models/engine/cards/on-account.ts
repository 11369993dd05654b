import type { LibraryModel } from '#packages/models'
import { models } from '../bound.ts'
import type { Badge, LibraryCard } from '../types.ts'

/**
 * Models that Studio asks through an account of the person’s with their maker, on the plan that it
 * has there. Nobody else is asked for them, though OpenRouter may list them with a price.
 */
const ACCOUNTS: Readonly<Record<string, Badge>> = {
  'elevenlabs/eleven-v3': {
    id: 'elevenlabs',
    provider: 'elevenlabs',
    name: 'ElevenLabs',
    logo: 'elevenlabs',
    kind: 'plan',
  },
}

/** The account that runs the model, connected or not; undefined for one that providers run. */
export function accountOf({ id }: Pick<LibraryModel, 'id'>): Badge | undefined {
  return Object.hasOwn(ACCOUNTS, id) ? ACCOUNTS[id] : undefined
}

type Where = Pick<LibraryCard, 'price' | 'tier' | 'where' | 'badges' | 'gone'>

export function onAccount(account: Badge): Where {
  const { id, name } = account
  const runs = { price: null, tier: 'subscription' } as const
  if (isConnected(account)) return { ...runs, where: name, badges: [account], gone: undefined }
  const gone = { could: [{ id, name, here: false, way: null }] }
  return { ...runs, where: null, badges: [], gone }
}

export function isConnected({ id }: Badge): boolean {
  return Boolean(models().e.hooks.connections?.accounts(id)?.length)
}
