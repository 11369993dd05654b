import type { NoWall } from '#packages/agent'
import type { Asks } from '#packages/asks'
import type { FunctionDef, Logo } from '#packages/contracts'
import type { Events } from '#packages/events'
import type { Background, Dispatch, DispatchHooks, Registry } from '#packages/functions'
import type { CodingHelpers } from '#packages/helpers'
import type { Jev } from '#packages/jev'
import type { Jobs } from '#packages/jobs'
import type { Llm } from '#packages/llm'
import type {
  AppleBridge,
  Connection,
  DeclaredAgent,
  HelperSource,
  ModelsCore,
  Ollama,
  ProviderContext,
} from '#packages/models'
import type { Runs } from '#packages/runs'
import type { Sessions } from '#packages/sessions'
import type { FetchLike, Keychain, Sealer, StorageDeclaration, Store } from '#packages/store'
import type { Tasks } from '#packages/tasks'
import type { Things } from '#packages/things'
import type { Workflows } from '#packages/workflow'
import type { Agents } from './agents.ts'
import type { ConnectionsHook, DoorbellAnswer, InboxHook, Spaces } from './connect.ts'
import type { InstalledExtensions, OwnExtensions } from './extensions.ts'
import type { Identity, LoadedConnector } from './kit.ts'
import type { People } from './people.ts'
import type { Programs } from './programs.ts'

/** Recording, replaying, or a real run that is only watched. */
export type FlowMode = 'record' | 'replay' | 'real'

export interface EngineOptions {
  /** The home folder. */
  home?: string
  /** Everything in memory: no folder, no log file, no secrets of this device. */
  memory?: boolean
  /** Log lines go to the file alone. */
  quiet?: boolean
  /** The one way to the outside world for every request. */
  fetch?: FetchLike
  /** Put over the real ones. */
  programs?: Partial<Programs>
  connected?(): string[]
  nameOf?(service: string): string | undefined
  /** Used unchanged, in place of this device’s secrets. */
  keychain?: Keychain
  /** Null for no sealing. */
  sealer?: Sealer | null
  /** Where provider keys are read from. */
  env?: Record<string, string | undefined>
  /** What the models core reads of the coding helpers, in place of what is on this computer. */
  helpers?: HelperSource
  /** Made before the engine by whoever needs them first; else the engine makes its own. */
  codingHelpers?: CodingHelpers
  /** What agents reach the coding helpers through, in place of the real drivers. */
  drivers?: Agents['drivers']
  /** Stand-ins for the on-device model, Ollama, and the look at this computer’s programs. */
  apple?: AppleBridge
  ollama?: Ollama
  probe?: Partial<ProviderContext>
  /** The wait between tries, in milliseconds. */
  sleep?(ms: number): Promise<void>
  flow?: FlowMode
  /** By which this computer is told from others, in place of the system’s own id. */
  computer?: string
}

/**
 * The one core object of an engine process, which every app, connector and route is given.
 * Apps never reach each other’s code through it: they call functions through `dispatch`.
 */
export interface Engine {
  store: Store
  events: Events
  runs: Runs
  things: Things
  asks: Asks
  tasks: Tasks
  /** They tick once the engine has started. */
  jobs: Jobs
  /** Connectors with a connected account. */
  connected(): string[]
  /** Undefined when it isn’t a connector. */
  accounts(connector: string): string[] | undefined
  nameOf(service: string): string | undefined
  /** One entry, written at once; a detail that isn’t text is written as JSON. */
  log(line: string, detail?: unknown): void
  describe: DispatchHooks['describe']
  where: DispatchHooks['where']
  approved: DispatchHooks['approved']
  answer: DispatchHooks['answer']
  registry: Registry
  dispatch: Dispatch
  background: Background
  models: ModelsCore
  /** The coding helpers: their drivers, and finding, getting and signing in to them. */
  helpers: CodingHelpers
  keychain: Keychain
  sealer: Sealer | undefined
  fetch: FetchLike
  programs: Programs
  people: People
  llm: Llm
  jev: Jev
  sessions: Sessions
  agents: Agents
  spaces: Spaces
  workflow: Workflows
  flow: FlowMode | undefined
  /** The wait that an app makes between its own tries. */
  sleep(ms: number): Promise<void>
  /**
   * Does work once after so many milliseconds, until the answer is called or the engine closes. It
   * holds none of the accounts of the call that asked for it, and a failure is logged as “<what>
   * failed”. What waits for more than a day is a job.
   */
  after(ms: number, what: string, work: () => unknown): () => void
  /** The same again and again, one at a time. */
  every(ms: number, what: string, work: () => unknown): () => void
  wall: NoWall
  /** For what acts by itself: a copied home may still be at work on the computer that it came from. */
  computer: {
    isOwn(): boolean
    /** Does work at once, or when the person says that the home works here now. */
    onceOwn(work: () => unknown): void
  }
  hooks: Hooks
  known: Known
  /** Throws when a name is registered twice. */
  add(...functions: FunctionDef[]): void
  /** Opens storage; called once, with every app’s. */
  declare(...declarations: StorageDeclaration[]): void
  /** Once, after every app has started. */
  start(): void
  /** Clears the records of work, in development alone. */
  reset(): void
  /**
   * Run once the engine has started, or at once if it has. Nothing waits for it, and a failure is
   * logged as “<what> failed”.
   */
  onStart(what: string, work: () => unknown): void
  /** Run newest first, just before the store closes. Nothing that it returns is waited for. */
  onClose(stop: () => unknown): void
  /** A second call does nothing. */
  close(): void
}

/** Slots that apps fill at their start; each is absent until then, so read it at each use. */
export interface Hooks {
  connections?: ConnectionsHook
  describe?: DispatchHooks['describe']
  where?: DispatchHooks['where']
  answer?: DispatchHooks['answer']
  /** Whoever fills it keeps the one it found and asks that when its own answer is no. */
  approved?: DispatchHooks['approved']
  inbox?: InboxHook
  installed?: InstalledExtensions
  mine?: OwnExtensions
  /** The OpenRouter account and what is left on it, in US dollars; undefined when there is none. */
  openrouter?(): { state: Connection['state']; balance?: number } | undefined
  /** Rings the person’s phones, while the link to them runs. */
  doorbell?(line: string): Promise<DoorbellAnswer>
}

/** What is known of the loaded apps. Lists are replaced while the engine runs. */
export interface Known {
  extensions: Identity[]
  connectors: LoadedConnector[]
  agents: DeclaredAgent[]
  logos: Record<string, Logo>
  /** By owner id: its line for Chat’s model. */
  lines: Record<string, string>
  /** Ids of installed extensions that have a screen. */
  installed: string[]
  /** Ids of the person’s own extensions. */
  local: string[]
}
