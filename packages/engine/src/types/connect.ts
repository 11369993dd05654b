import type { SpaceReads } from '#packages/agent'
import type { Named, RunHandle } from '#packages/contracts'
import type { SpaceInForce } from '#packages/sessions'
import type { FetchLike } from '#packages/store'
import type { Workflows } from '#packages/workflow'
import type { ExecOptions, ProgramResult } from './programs.ts'

export type { DeclaredEvent } from '#packages/workflow'

/*
 * What the engine and the app kit need of connected accounts, spaces and automations. The
 * records that belong to those apps hold only what is read here.
 */

export type ConnectedVia = 'token' | 'oauth' | 'cli' | 'session' | 'env'

/** Connected accounts, by connector; with no account named, the only or first one counts. */
export interface ConnectionsHook {
  /** In the order connected; undefined for a connector it doesn’t know. */
  accounts(id: string): string[] | undefined
  /** Renewed first when it is about to expire; undefined for an account without a key. */
  key(id: string, account?: string): Promise<string | undefined>
  /** What was kept beside the key; empty when nothing was. */
  fields(id: string, account?: string): Promise<Record<string, string>>
  fetch: FetchLike
  /** The service stopped taking the key: the account counts as failed. */
  stopped(id: string, account?: string): void
  via(id: string, account?: string): ConnectedVia | undefined
  /** The account’s name inside the Google program, for one connected through it. */
  account(id: string, account?: string): string | undefined
  /** The path of a tool that it knows ("gog"). */
  where(tool: string): string | undefined
  run(command: string, args: string[], options?: ExecOptions): Promise<ProgramResult>
}

/** How a key check went. */
export interface LookResult {
  ok: boolean
  /** Whose key it is, in words. */
  who?: string
  /** What it can see, in a sentence. */
  seen?: string
  /** The id to file the account under. */
  account?: string
  error?: 'wrong_key' | 'offline'
  said?: string
}

/** What a key check works with. */
export interface LookContext {
  f: FetchLike
  now: number
}

/** One way to connect an account. */
export interface Way {
  id: string
  label: string
  action: 'paste' | 'gh' | 'device' | 'oauth' | 'gog' | 'qr' | 'code'
  /** What the sheet shows of it. */
  line?: string
  minutes?: number
  steps?: WayStep[]
  start?: string
  then?: WayStep
  check?: string
  notes?: string[]
  /** Environment variables that may hold the key. */
  env?: string[]
  stores?: 'keychain' | 'nothing'
  /** The key check; throws `Refused` or `Offline`. */
  look?(credentials: Record<string, string>, context: LookContext): Promise<LookResult>
}

export interface WayStep {
  text: string
  open?: string
  copy?: string
  field?: 'token' | 'code' | 'text' | 'link' | 'json'
  name?: string
  label?: string
  hint?: string
  /** What a valid value begins with. */
  starts?: string
  optional?: boolean
  env?: string[]
}

/** One thing that an app or connector can put in a space. */
export interface SpaceOffer {
  /** The kind is its owner’s id, a dot and this word. */
  item: string
  /** The menu’s entry. */
  label: string
  chip?: string
  noun?: [one: string, many: string]
  many?: string
  pick: 'list' | 'search' | 'link' | 'files' | 'typed' | 'things'
  /** The function that lists what can be picked. */
  list?: string
  /** The function that reads one source. */
  reads?: string
  /** What a space gets from it, in words. */
  card?: string
  /** Shown, but can’t be added yet. */
  soon?: boolean
  [more: string]: unknown
}

export interface Offerer {
  id: string
  name: string
  /** A logo id. */
  logo: string
  where: 'service' | 'always' | 'app'
  offers: SpaceOffer[]
}

export interface SpaceCardOptions {
  /** Carries the cost of writing the card. */
  run?: Pick<RunHandle, 'id' | 'cost' | 'provider'>
  /** Writes it anew though nothing changed. */
  rebuild?: boolean
}

/** What the engine, its apps and their agents read of spaces. */
export interface Spaces extends SpaceReads {
  /** The same id again replaces what it declared before. */
  offers: { declare(offerer: Offerer): void }
  names(): Named[]
  /** Undefined when the space has nothing to read. */
  card(
    space: string,
    options?: SpaceCardOptions,
  ): Promise<{ lines: string[]; builtAt: number } | undefined>
  /** The spaces in force in a session. */
  unlocked(session: string): SpaceInForce[]
  /** False when it was in force already; `by` is "person" unless an app names itself. */
  unlock(session: string, space: string, by?: string, options?: SpaceCardOptions): Promise<boolean>
  /** False when it wasn’t in force. */
  lock(session: string, space: string): boolean
}

/** One message as a reader hands it over; `at` is in milliseconds. */
export interface ReaderItem {
  id: string
  /** A reply is sent to it. */
  thread: string
  from: { name: string; id?: string; handle?: string; email?: string; pic?: string }
  text: string
  at: number
  link?: string
  kind?: string
  place?: string
  mine?: boolean
  attachments?: { kind: string; name: string; [more: string]: unknown }[]
  [more: string]: unknown
}

/** Reads one service’s messages; it may do more than these two. */
export interface Reader {
  items(since: number): Promise<ReaderItem[]>
  send(message: { thread: string; text: string }): Promise<void>
  [more: string]: unknown
}

/** What other apps put into the Inbox. */
export interface InboxHook {
  /** Answers the raised item’s id. */
  raise(item: {
    app: string
    key: string
    title: string
    open: string
    text?: string
    urgency?: 'hours' | 'today' | 'whenever'
    why?: string
    who?: string
    place?: string
    at?: number
    label?: string
  }): string
  clear(app: string, key: string): void
  /** One line in Notifications, which also rings. */
  notify(notification: {
    line: string
    open: string
    automation: { id: string; name: string }
    host?: string
    do?: string
    link?: string
    why?: string
    item?: string
  }): { id: string; open: string }
}

/** How ringing the person’s phones went. */
export type DoorbellAnswer = 'rang' | 'no phone' | 'a phone is on' | 'too soon' | 'not sent'

/** The automations of this engine, as far as they are built: all of `Workflows` in the end. */
export type Workflow = Pick<Workflows, 'clear'> & Partial<Workflows>
