import type { RunHandle } from '#packages/contracts'
import type { ModelsCore, RoleName } from '#packages/models'
import type { FetchLike } from '#packages/store'

/** What to judge: usually a text; the service also takes a record or a list. */
export type Instructions = string | Record<string, unknown> | unknown[]

/** One typed question about a state. */
export type JevQuestion =
  /** Pick one; `criteria` says what each option means. */
  | { type: 'choice'; instructions: Instructions; criteria: Record<string, string> }
  /** Yes or no; `criteria` says what each means. */
  | { type: 'noul'; instructions: Instructions; criteria?: { true: string; false: string } }
  /** A place on a scale; `criteria` are its levels from the lowest, two at least. */
  | { type: 'score'; instructions: Instructions; criteria: string[] }

export interface ChoiceAnswer {
  type: 'choice'
  choice: string
  /** By option. */
  probabilities?: Record<string, number>
  confidence?: number
}

export interface NoulAnswer {
  type: 'noul'
  /** The probability of yes, from 0 to 1. */
  noul: number
  probabilities?: Record<string, number>
  confidence?: number
}

export interface ScoreAnswer {
  type: 'score'
  /** Counted from 0, the lowest level. */
  score: number
  /** By level. */
  probabilities?: Record<string, number>
  confidence?: number
}

export type JevAnswer = ChoiceAnswer | NoulAnswer | ScoreAnswer

export interface JevResult {
  /** By the question’s key, as they came: one may be missing. */
  answers: Record<string, JevAnswer | undefined>
  /** Tokens. */
  usage: { in: number; out: number }
  /** US dollars; null when the service doesn’t say. */
  cost: number | null
  model: string
}

export interface JevOptions {
  /** Instead of the person’s default. */
  model?: string
  /** Whose work it is, for the words of a spending refusal. */
  for?: RoleName
  /** The run that pays; "charged elsewhere" when the caller puts the answer’s cost on one itself. */
  run: Pick<RunHandle, 'cost' | 'provider'> | 'charged elsewhere'
  signal?: AbortSignal
}

export type JevSaid = Pick<JevResult, 'cost' | 'model'>

/**
 * The engine’s own judgement: typed questions for a decision model, always through OpenRouter.
 * Priced and held to the monthly limit first. Fails with a `TessaryError`: 400, 402, 403 without
 * OpenRouter’s key, 404, else 500; a stopped call with its signal’s reason.
 */
export interface Jev {
  /** Every question about one state, in one request. */
  many(
    state: unknown,
    questions: Record<string, JevQuestion>,
    options: JevOptions,
  ): Promise<JevResult>
  /** `options` as a list mean themselves, as a record what it says. */
  choice(
    state: unknown,
    options: readonly string[] | Record<string, string>,
    instruction: Instructions,
    callOptions: JevOptions,
  ): Promise<Omit<ChoiceAnswer, 'type'> & JevSaid>
  /** `yes` is the probability of yes; the options say what a yes and a no mean. */
  noul(
    state: unknown,
    instruction: Instructions,
    callOptions: JevOptions & { yes?: string; no?: string },
  ): Promise<{ yes: number } & JevSaid>
  /** `levels` from the lowest to the highest. */
  score(
    state: unknown,
    levels: readonly string[],
    instruction: Instructions,
    callOptions: JevOptions,
  ): Promise<Omit<ScoreAnswer, 'type'> & JevSaid>
}

export interface JevDeps {
  models: ModelsCore
  fetch?: FetchLike
  sleep?(ms: number): Promise<void>
}
