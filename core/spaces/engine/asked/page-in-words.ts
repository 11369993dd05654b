import { count, type FunctionResult, missing } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { page } from '../records/page.ts'
import { spaceCard } from './space-card.ts'

const MENTIONS = 10

/** All that a space holds, as agents and programs read it. */
export function pageInWords(space: Pick<Space, 'id' | 'name'>): FunctionResult {
  const spacePage = page(space.id)
  if ('gone' in spacePage) throw missing(`There’s no space called “${space.name}”.`)
  const { claims, sources, flows, automations, card, mentions } = spacePage
  const { name, topic } = spacePage.space

  const counts = [
    count(claims.length, 'thing'),
    ...(sources.length > 0 ? [count(sources.length, 'source')] : []),
    ...(flows.length > 0 ? [count(flows.length, 'flow')] : []),
    ...(automations.length > 0 ? [count(automations.length, 'automation')] : []),
  ]
  return spaceCard(space, `${name}: ${counts.join(', ')}`, {
    name,
    about: topic,
    card: card?.lines ?? [],
    things: claims.map(({ id, app, kind, title, also }) => ({
      id,
      app,
      kind,
      title,
      also: also.map((other) => other.name),
    })),
    sources: sources.map(({ id, kind, title, line, state }) => ({
      source: id,
      kind,
      title,
      line,
      state,
    })),
    flows: flows.map(({ app, title, when, on }) => ({ app, title, when, on })),
    automations: automations.map(({ name, about, when, on, vetted }) => ({
      name,
      about,
      when,
      on,
      vetted,
    })),
    mentioned: mentions
      .slice(0, MENTIONS)
      .map(({ app, title, at }) => ({ app, title, at: new Date(at).toISOString() })),
  })
}
