import type { Section } from '../facts/sections.ts'
import type { BuiltinRole, ModelFacts, PriceUnit, TokenRates, UnitPrice } from '../facts/types.ts'
import type { Connection, Offer, PayTier } from '../providers/types.ts'

/** One connection’s way to run a library row, kept in the row. */
export interface ProviderRun {
  /** The connection id. */
  provider: string
  /** That provider’s own id for the model. */
  model: string
  price: UnitPrice | null
  tokens?: TokenRates
  tier: PayTier
  /** When this connection first ran the row; it decides the order of equal prices. */
  at: number
}

/** The connection that ran a model last. */
export interface LastRunner {
  provider: string
  name: string
  at: number
}

/** One model as library.json stores it. */
export interface LibraryRow {
  id: string
  facts: ModelFacts
  /** A shipped pick. */
  pick: boolean
  /** By provider definition id, that provider’s own ids for the model. */
  aliases?: Record<string, string[]>
  /** Provider ids that could run it; absent on a row that the person added. */
  could?: string[]
  /** In the order in which they were added. */
  runs: ProviderRun[]
  /** The price shown while no paid or free run gives one. */
  ref: { price: UnitPrice | null; tokens?: TokenRates }
  /** Of a plan’s model: the other connections that it was added from, which light it again. */
  addedFrom?: string[]
  /** A pick that the person took out: neither shown nor seeded again. */
  removed?: boolean
  was?: LastRunner
  /** When the row was made or put back. */
  at: number
}

/** One model as the library is read. */
export interface LibraryModel extends ModelFacts {
  id: string
  pick: boolean
  /** On connections that are connected now, best first: free, paid, plan; cheaper; older. */
  runs: ProviderRun[]
  /** The connection ids of `runs`, in that order. */
  providers: string[]
  /** Of the best run that isn’t a plan’s, else the reference price. */
  price: UnitPrice | null
  tokens?: TokenRates
  /** Nothing connected runs it. */
  gone: boolean
  was?: LastRunner
  /** When gone: the provider ids that could run it. */
  could?: string[]
  at: number
}

/**
 * One runnable way of a model, never a plan’s: the model’s fields, with `id` the run id
 * ("@openrouter/anthropic/claude-sonnet-5.5") and `price` and `tokens` those of the run.
 */
export interface ModelRun extends LibraryModel {
  /** The library id. */
  model: string
  /** The connection id. */
  provider: string
  /** The connection’s provider definition id. */
  kind: string
  providerName: string
  /** The definition’s logo id, else "generic". */
  mark: string
  runner: ProviderRun
  tier: PayTier
}

/** A shipped pick as the library has it or would make it. */
export interface PickModel extends LibraryModel {
  /** The person took it out. */
  removed?: boolean
}

export interface PriceJob {
  /** How many units; the model’s `example` when absent. */
  n?: number
  /** A video resolution such as "1080p". */
  quality?: string
  /** A video with sound. */
  sound?: boolean
}

export interface JobPrice {
  /** US dollars for the whole job, to four significant figures. */
  usd: number
  n: number
  per: PriceUnit
}

/**
 * The only list of models in the engine. Every member is synchronous and no read throws: an
 * unknown id or a name that means nothing is undefined, a model that nothing runs is `gone`.
 * Lists are in library order: by section, then picks, the plan’s models and what was added.
 */
export interface Library {
  all(): LibraryModel[]
  /** The same as `all`. */
  mine(): LibraryModel[]
  /** By library id, or by the model part of a run id. */
  get(id: string): LibraryModel | undefined
  has(id: string): boolean
  /** Oldest first. */
  ids(): string[]
  /** What a said name means: an id, a run id, a provider’s own name, a name or a unique alias. */
  resolve(said: string): LibraryModel | undefined
  /** By run id; never a plan’s. */
  run(id: string): ModelRun | undefined
  /** Every run that isn’t a plan’s, in library order and within a model in run order. */
  runs(filter?: { section?: Section }): ModelRun[]
  /** The runs of one model, best first. */
  runsOf(model: LibraryModel): ModelRun[]
  /** The best run of the model that a name means, with its provider’s name. */
  anyRunOf(said: string): { run: ModelRun; provider: string } | undefined
  /** The model’s run through the provider that the product’s own judgement uses. */
  houseRun(model: string): ModelRun | undefined
  /** The cheapest priced run that writes; of the text section when none is named. */
  cheapest(section?: Section): ModelRun | undefined
  /** The role’s shipped run, when it can run now. */
  forRole(role: BuiltinRole): ModelRun | undefined
  /**
   * Gives the rows that these offers match their run on this connection, and takes the others’, but
   * for what `stays` by the provider’s own id.
   */
  light(
    connection: Connection,
    offers: Offer[],
    stays?: (model: string) => boolean,
  ): { lit: string[]; dropped: string[] }
  /** Takes the connection’s runs away; answers the rows that nothing runs any more. */
  unlight(connection: Connection): string[]
  /** `added`: a row was made, or a pick that was taken out came back. */
  add(connection: Connection, offer: Offer): { model: LibraryModel; added: boolean }
  /** The model as it was. */
  remove(id: string): LibraryModel | undefined
  /** The model to use instead; `gone` is the model itself when the library no longer has it. */
  next(id: string, gone?: LibraryModel): LibraryModel | undefined
  picks(): PickModel[]
  /** Puts a pick back. */
  restore(id: string): LibraryModel | undefined
  /** What a connection runs now, and what nothing else runs. */
  runBy(connection: string): { runs: LibraryModel[]; only: LibraryModel[] }
  /** What `read` gives while that connection counts as running nothing; `read` is synchronous. */
  without<Answer>(connection: string, read: () => Answer): Answer
  /** What would run a gone model, in words ("Connect OpenRouter"). */
  fix(model: LibraryModel): string | undefined
  /** What a job would cost, by run id or by library id. */
  price(id: string, job?: PriceJob): JobPrice | undefined
  worth(id: string): string | undefined
  /** Starts over from what the product ships, nothing running. */
  clear(): void
}
