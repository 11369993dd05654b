import type { DeclaredEvent, Engine } from '#packages/engine'
import type { Events, Listened } from './declared-events.ts'

/** Events as connectors declare them. */
export const EVENTS: Events = Object.fromEntries(
  [
    event('whatsapp', 'message', 'a new message in a chat', {
      filters: { in: 'a chat, as its name' },
      fields: { text: 'text', by: 'person', place: 'place', link: 'link', at: 'time' },
    }),
    event('gmail', 'mail', 'a new mail', {
      filters: { in: 'a label, as INBOX' },
      fields: { subject: 'text', from: 'person', to: 'text' },
    }),
    ...(['new', 'regressed'] as const).map((verb) =>
      event('sentry', `issue.${verb}`, verb === 'new' ? 'a new issue' : 'an issue back', {
        filters: { in: 'a project, as its slug', environment: 'an environment, as production' },
        fields: { title: 'text', number: 'key', level: 'text' },
      }),
    ),
    event('github', 'pull_request.opened', 'a pull request', {
      fields: { title: 'text', number: 'number' },
    }),
    event('github', 'comment', 'a comment', { fields: { text: 'text' } }),
    event('github', 'issue.labeled', 'a label put on an issue', {
      filters: { label: 'a label’s name' },
      fields: { label: 'text', title: 'text' },
      raises({ facts }, _you, read) {
        if (!facts) return undefined
        if (!read) return {}
        const { labels } = read as { labels: string[] }
        return labels.length > 0 ? { label: labels[0], $filters: { label: labels } } : undefined
      },
    }),
  ].map((declared) => [`${declared.origin}.${declared.kind}`, declared]),
)

function event(
  origin: string,
  kind: string,
  words: string,
  more: Partial<DeclaredEvent>,
): DeclaredEvent {
  return { origin, kind, words, filters: {}, fields: {}, ...more }
}

/** A `when` of a program. */
export function listening(key: string, filters: Record<string, string> = {}): Listened {
  const declared = EVENTS[key] as DeclaredEvent
  return { key, event: declared, when: { origin: declared.origin, kind: declared.kind, filters } }
}

/** Has the engine know of a connector that declares events. */
export function declare({ known }: Pick<Engine, 'known'>, events: Events = EVENTS) {
  const connector = { id: 'made-up', inbox: { events } }
  known.connectors = [...known.connectors, connector as unknown as (typeof known.connectors)[0]]
}
