import type { AgentDef } from '#packages/agent'
import type { FunctionDef, Logo } from '#packages/contracts'
import type { Llm } from '#packages/llm'
import type { ModelsCore } from '#packages/models'
import type { FetchLike, StorageDeclaration } from '#packages/store'
import type {
  Attachment,
  ConnectedVia,
  DeclaredEvent,
  MessagePerson,
  Reader,
  SpaceOffer,
  Way,
} from './connect.ts'
import type { AppParts } from './door.ts'
import type { Engine } from './engine.ts'
import type { ExecOptions, ProgramResult } from './programs.ts'

/** Who an extension or core app is. */
export interface Identity {
  /** The folder’s name. */
  id: string
  name: string
  /** An SVG drawing of plain shapes. */
  logo: string
  /** What it is for, in one line. */
  what: string
  /** The heading it is listed under. */
  group: string
  rail: 'fixed' | 'pinnable' | 'hidden'
  /** What Chat’s model reads of it among the apps. */
  line?: string
  /** A longer guide for Chat’s brief; an app that has one is a workspace, which chats hand work to. */
  guide?: string
  /** Its name as a place, after "in" or "from", where it differs: "the Lab", "your Inbox". */
  place?: string
  /** The app in which people find what this one makes, when that is another. */
  shownIn?: string
  /** Further owner words that its function names may begin with. */
  prefixes?: string[]
}

/** Who a connector is. */
export interface ConnectorIdentity {
  id: string
  name: string
  /** A whole `svg` element in the service’s own colours. */
  logo: string
  /** What it reaches, beginning with a lower-case letter. */
  line: string
  /** Ids of the apps it serves. */
  for: string[]
  can: string
  /** What it reads and what it never does. */
  reads: string
  /** How to connect it, in one sentence. */
  how: string
  /** How much connecting takes: 1 for nothing to connect, 2 for a pasted key. */
  effort: number
  note?: string
  /** More words it is found by. */
  also?: string[]
  prefixes?: string[]
}

/** An app’s engine part. Its `routes` run before its `start`. */
export interface EngineDef extends AppParts {
  /** In load order, once every app is mounted. */
  start?(e: Engine): Promise<void> | void
  /** At the close, just before the store closes: nothing it leaves running may write. */
  stop?(e: Engine): void
}

/** An app’s or connector’s part in the Inbox. */
export interface InboxBlock {
  /** By story kind: its words, the item’s field that is its key, what a new item is called. */
  stories?: Record<string, { words: string; key: string; fresh: string }>
  /** The item as the Inbox shows it, or nothing. */
  view?(item: ViewItem, store: ViewStore): InboxView | undefined
  /** Keyed "<origin>.<kind>". */
  events?: Record<string, DeclaredEvent>
}

/** What a message carries, as the window draws it. */
export interface ShownAttachment extends Pick<Attachment, 'kind' | 'name' | 'type'> {
  size?: number
  width?: number
  height?: number
  link?: string
  /** The door’s path of its small picture. */
  pic?: string
}

/** A kept message as a connector’s view is given it. */
export interface ViewItem {
  /** The service’s own id of the message. */
  id: string
  service: string
  thread: string
  place: string
  at: number
  link: string
  text: string
  subject?: string
  kind: string
  story?: string
  /** `pic` is a path of the door. */
  from: MessagePerson
  mine?: true
  people?: MessagePerson[]
  attachments?: ShownAttachment[]
  /** The person hasn’t seen it. */
  fresh?: true
  /** When the person first opened it. */
  opened?: number
}

/** What a connector’s view has beside the item. */
export interface ViewStore {
  /** The item’s conversation, the oldest first. */
  story: ViewItem[]
  /** When any of it was last opened. */
  seen: number | null
  /** What the reader’s `detail` gave. */
  read: unknown
  /** The door’s path of a person’s picture. */
  face(who: string | undefined): string | undefined
}

export interface InboxView {
  /** By press: the function it calls with which input, and whether it ends the conversation. */
  presses?: Record<string, { fn: string; input: Record<string, unknown>; ends?: boolean }>
  [more: string]: unknown
}

/**
 * What a connector’s client works with for one account. Everything but `name` asks at the
 * call, so a kit made early works once accounts are there. One account always gives the
 * same kit object: a client may key a map by it.
 */
export interface ConnectorKit {
  name: string
  which(): string | undefined
  key(): Promise<string | undefined>
  fields(): Promise<Record<string, string>>
  via(): ConnectedVia | undefined
  /** The account’s name inside the service’s program on this computer. */
  account(): string | undefined
  fetch: FetchLike
  run(command: string, args: string[], options?: ExecOptions): Promise<ProgramResult>
  where(tool: string): string | undefined
  now(): number
  /** The wait between two requests, in milliseconds. */
  sleep(ms: number): Promise<void>
  /** The service stopped taking this account’s key. */
  stopped(): void
  models(): { llm: Llm; models: ModelsCore }
}

/** `pick` throws 403 when the call must name an account first. */
export interface ConnectorKits {
  /** The kit of the account that the call in hand runs with. */
  pick(): ConnectorKit
  /** Picks anew at each call of a member that needs an account. */
  any: ConnectorKit
}

/** A connector’s own operations, bound to the engine that mounted it last. */
export type Client<Members extends object = object> = Members & {
  key: string
  bind(kit: ConnectorKit, pick?: () => ConnectorKit): void
}

/** What the mount takes: an app from a folder, or one that an engine part makes itself. */
export interface AppRecord extends AppParts {
  id: string
  functions: FunctionDef[]
  prefixes?: string[]
  storage?: StorageDeclaration | StorageDeclaration[]
  /** For cards that have no folder of their own. */
  logos?: Record<string, Logo>
  /** By owner id: its line for Chat’s model. */
  lines?: Record<string, string>
  start?(e: Engine): Promise<void> | void
}

interface LoadedFolder extends AppRecord {
  dir: string
  offers?: SpaceOffer[]
}

export interface LoadedExtension extends LoadedFolder {
  kind: 'core' | 'extension'
  identity: Identity
  agent?: AgentDef
  /** The same agent first, then at most one more. */
  agents?: AgentDef[]
  start(e: Engine): Promise<void>
}

export interface LoadedConnector extends LoadedFolder {
  kind: 'connector'
  identity: ConnectorIdentity
  ways: Way[]
  client?: Client
  /** One reader under the connector’s id, or several by service id. */
  reader?: Reader | Record<string, Reader>
  inbox?: InboxBlock
}

export type LoadedApp = LoadedExtension | LoadedConnector

/** Of a built engine: by folder and part path, that module’s exports. */
export type BuiltInParts = Record<string, Record<string, Record<string, unknown>>>
