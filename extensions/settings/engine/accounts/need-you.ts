import type { Door } from '#packages/engine'
import { settings } from '../bound.ts'
import { services } from './services.ts'

/** Whether the OpenRouter account is ready for the built-in work. */
export function ready(): boolean {
  return settings().e.hooks.openrouter?.()?.state === 'connected'
}

/** How many accounts need the person, for the badge beside Settings. */
export async function needYou(door: Door): Promise<number> {
  const [connected, views] = await Promise.all([
    services(door).catch(() => []),
    settings()
      .e.models.providers.views()
      .catch(() => []),
  ])
  const failed = connected.flatMap(({ accounts = [], unfinished }) => [
    ...accounts.map((account) => account.failed),
    unfinished,
  ])
  const broken = [...failed, ...views.map(({ state }) => state === 'failed')].filter(Boolean)
  return broken.length + (ready() ? 0 : 1)
}
