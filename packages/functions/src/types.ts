import type { Asks } from '#packages/asks'
import type {
  BackgroundJob,
  CallExtras,
  Caller,
  Card,
  FunctionContext,
  FunctionDef,
  JobEnd,
  JobOwner,
  JobView,
  Run,
  Tier,
  Wake,
  WorkerWords,
} from '#packages/contracts'
import type { Events } from '#packages/events'
import type { Runs } from '#packages/runs'
import type { Store } from '#packages/store'
import type { Tasks } from '#packages/tasks'
import type { Things } from '#packages/things'

export interface FunctionOwner {
  /** The folder’s id, such as "lab". */
  id: string
  /** Further owner words under which the folder may name functions. */
  prefixes?: string[]
}

export interface Registry {
  /** No naming check: for functions made while the engine runs. */
  add(...functions: FunctionDef[]): void
  /** A folder’s functions; one bad name registers none. */
  addFrom(owner: FunctionOwner, ...functions: FunctionDef[]): void
  remove(...names: string[]): void
  get(name: string): FunctionDef | undefined
  owners(): Map<string, string>
  list(filter?: { app?: string; tier?: Tier[] }): FunctionDef[]
  lines(tiers?: Tier[]): string[]
  lineOf(fn: FunctionDef): string
  /** Who does a kind of work by default, for the lines of functions that spend on a model’s work. */
  explain(words: WorkerWords): void
  search(pattern: string, tiers?: Tier[]): FunctionDef[]
  near(name: string): string | undefined
  clear(): void
}

/**
 * Runs a function for a caller. Throws a `TessaryError` without a card for a refusal
 * before the run, and with the failed card when the function failed inside it.
 */
export type Dispatch = (
  name: string,
  input: unknown,
  caller: Caller,
  extras?: CallExtras,
) => Promise<Card>

export type Dispatcher = Dispatch & { jobs: Background }

/** Called with a job’s end; false when the chat or session it was for is gone. */
export type Waker = (wake: Wake) => Promise<boolean | undefined> | boolean | undefined

/** Calls that run on after they answered. A job’s id is its run’s id. */
export interface Background {
  /** The run was started with the job’s record in it. */
  begin(
    run: string,
    def: FunctionDef,
    args: unknown,
    ctx: FunctionContext,
    record: BackgroundJob,
  ): void
  returned(
    job: string,
    outcome: { card: Card } | { thrown: unknown },
    options?: { quiet?: boolean },
  ): Promise<void>
  /** Turns a run that is under way into a job; `card` is what its call answered. */
  adopt(run: Run, owner: JobOwner, def?: FunctionDef, card?: Card): void
  onWake(agent: string, waker: Waker): void
  ended(job: string): Promise<JobEnd | undefined>
  going(filter?: { session?: string; chat?: string }): string[]
  isJob(id: string): boolean
  read(job: string): JobView | undefined
  /** False when no such job is going. */
  stop(job: string): Promise<boolean>
}

/** What the engine fills in from other parts; each is read at every call. */
export interface DispatchHooks {
  /** Connectors with at least one account connected. */
  connected(): string[]
  /** A connector’s accounts in the order connected; undefined when it is no connector. */
  accounts?(connector: string): string[] | undefined
  nameOf(id: string): string | undefined
  log(line: string, detail?: unknown): void
  describe(caller: Caller): string | undefined
  where(caller: Caller): Promise<string | undefined> | string | undefined
  approved(fn: FunctionDef, input: unknown, caller: Caller): Promise<boolean> | boolean
  answer(
    caller: Caller,
    question: string,
    from: { app: string; run: string },
  ): Promise<string | undefined>
  /** Folders of the person’s own extensions, whose code runs by itself: only they write there. */
  ownCode?(): string[]
}

export interface DispatchDeps extends DispatchHooks {
  store: Store
  events: Events
  runs: Runs
  things: Things
  asks: Asks
  tasks: Tasks
}
