import { basename, dirname, resolve } from 'node:path'
import { z } from 'zod'
import { isRecord, present } from '#packages/contracts'
import type { Engine, InboxHook } from '#packages/engine'
import { diskFiles } from '#packages/store'
import type { InboxSource, ReaderItem, SourceAccount } from '../types.ts'

const listOf = <T>() => z.array(z.custom<T>()).catch([])

const FIXTURES = z.object({
  connected: listOf<string>(),
  accounts: z.record(z.string(), listOf<SourceAccount>()).catch({}),
  /** `answersTo`: as a mail that wants its answers elsewhere. */
  items: listOf<ReaderItem & { answersTo?: string }>(),
  raised: listOf<Parameters<InboxHook['raise']>[0]>(),
  asks: listOf<Parameters<Engine['asks']['add']>[0]>(),
  /** By a message’s id, what its service says of it when it is opened. */
  details: z.record(z.string(), z.unknown()).catch({}),
  sent: listOf<{ service: string; account?: string; thread: string; text: string; to?: string }>(),
})

/**
 * Messages from a file in place of the connected services, for demonstrations and checks. The file
 * is read again at every question, so it may change while the engine runs. Replies are added to its
 * `sent`.
 */
export function fixturesSource(path: string, log: Engine['log']): InboxSource {
  const accounts = (service: string) => fixturesIn(path).accounts[service] ?? []

  return {
    connected: () => fixturesIn(path).connected,
    accounts,
    async items(service, account, since) {
      const first = accounts(service)[0]?.id
      return fixturesIn(path).items.filter(
        (item) =>
          item.service === service && (item.account ?? first) === account && item.at > since,
      )
    },
    detail: async (_service, _account, { id }) => fixturesIn(path).details[id],
    async answersTo(service, _account, { id }) {
      const item = fixturesIn(path).items.find((each) => each.service === service && each.id === id)
      return item?.answersTo ?? item?.from.email
    },
    async send(service, account, { thread, text, to }) {
      const { folder, name } = fileAt(path)
      const sent = [...fixturesIn(path).sent, present({ service, account, thread, text, to })]
      folder.writeJson(name, { ...recordAt(path), sent })
      log(`inbox fixtures: a reply to ${service}${account ? ` (${account})` : ''} ${thread}`)
    },
  }
}

/** What a fixtures file holds; a missing or damaged one holds nothing. */
export function fixturesIn(path: string) {
  return FIXTURES.parse(recordAt(path))
}

function recordAt(path: string) {
  const { folder, name } = fileAt(path)
  const json = folder.readJson(name)
  return isRecord(json) ? json : {}
}

function fileAt(path: string) {
  return { folder: diskFiles(dirname(resolve(path))), name: basename(path) }
}
