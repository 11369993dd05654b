import { notBuilt } from '../../not-built.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'
import type { CardPath } from '../../types/play-settings.ts'

/** What every card’s program has in its environment. */
export async function baseEnv(
  settings: Pick<PlaygroundSettings, 'TERM'>,
): Promise<Record<string, string>> {
  return notBuilt('a card’s environment', settings)
}

/** The PATH of a card’s programs: the app’s own tools, the bench’s, then the person’s. */
export async function cardPath(): Promise<CardPath> {
  return notBuilt('a card’s PATH')
}
