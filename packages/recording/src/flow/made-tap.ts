import { isRecord, parseJson } from '#packages/contracts'
import type { FetchLike } from '#packages/store/light.ts'
import { isLocal, whoOf } from '../normal/hosts.ts'
import { addressOf } from '../normal/requests.ts'
import type { SlackMessage } from '../types/index.ts'

const POSTED = '/api/chat.postMessage'

interface Naming {
  /** The name of a key by its value. */
  nameOf(value: string): string | null
  /** Gives a text back as the real world has it. */
  unmask?(text: string): string
}

export type MadeThings = { slack: SlackMessage }[]

/** Notes the messages that are posted to Slack. */
export function madeTap(fetch: FetchLike, naming: Naming): { fetch: FetchLike; made: MadeThings } {
  const made: MadeThings = []
  return {
    made,
    async fetch(input, init) {
      const url = addressOf(input)
      const response = await fetch(input, init)
      if (!isPost(url) || !response.body) return response
      const answer = await response
        .clone()
        .text()
        .catch(() => '')
      noteSlack(url, authorisationOf(input, init), answer, made, naming)
      return response
    },
  }
}

/** Adds the message that a request posted, if it posted one. */
export function noteSlack(
  url: URL,
  authorisation: string | null,
  answer: string,
  made: MadeThings,
  { nameOf, unmask = (text) => text }: Naming,
): void {
  if (!isPost(url)) return
  const posted = parseJson(answer)
  if (!isRecord(posted) || !posted.ok || !posted.channel || !posted.ts) return
  const text = isRecord(posted.message) ? String(posted.message.text ?? '') : ''
  const key = authorisation?.replace(/^bearer\s+/i, '')
  made.push({
    slack: {
      channel: unmask(String(posted.channel)),
      ts: unmask(String(posted.ts)),
      text: unmask(text),
      key: key ? nameOf(key) : null,
    },
  })
}

export function authorisationOf(
  input: Parameters<FetchLike>[0],
  init: RequestInit | undefined,
): string | null {
  const own = typeof input === 'object' && 'headers' in input ? input.headers : undefined
  return new Headers(init?.headers ?? own).get('authorization')
}

function isPost(url: URL): boolean {
  return !isLocal(url) && whoOf(url.hostname) === 'slack' && url.pathname.endsWith(POSTED)
}
