import type { z } from 'zod'
import type { Effort, RunHandle } from '#packages/contracts'
import type {
  Carry,
  ContentPart,
  Finish,
  ModelCall,
  RoleName,
  TokenUse,
  ToolFunction,
  UnreadPart,
  WireDelta,
} from '#packages/models'

/** A run that a call’s provider, model and cost are noted on; the ledger sums the month from runs. */
export type NotedRun = Pick<RunHandle, 'step' | 'cost' | 'provider'>

/**
 * Who pays for a call: the run it works for, or a caller that puts the answer’s cost on a run
 * itself. What nobody charges would be spent past the month’s limit.
 */
export type ChargedRun = NotedRun | 'charged elsewhere'

/** What a typed answer must be. */
export interface LlmContract<Value = unknown> {
  /** The system words. */
  system: string
  schema: z.ZodType<Value>
  /** More checks of a value that fits: a problem, several, or none. */
  check?(value: Value): string | string[] | undefined
}

export interface LlmRunOptions {
  /** A name, a library id or a run id; ":online" at its end asks for web search. */
  model?: string
  /** 2,000 when absent. */
  maxTokens?: number
  effort?: Effort
  run: ChargedRun
  /** Whose work it is, for the words of a spending refusal. */
  for?: RoleName
  signal?: AbortSignal
}

export interface LlmRunResult<Value = unknown> {
  value: Value
  /** US dollars; null when it can’t be told. */
  cost: number | null
  model: string
  /** Over all tries. */
  usage: Pick<TokenUse, 'in' | 'out'>
  tries: 1 | 2
  /** The thinking setting wasn’t taken. */
  note?: string
  unread?: UnreadPart[]
}

export type ChatMessage =
  | { role: 'system' | 'user'; content: string | ContentPart[] }
  | {
      role: 'assistant'
      content: string | ContentPart[] | null
      calls?: ModelCall[]
      /** The `carry` of the answer that this message was. */
      carry?: Carry[]
    }
  /** `id` is that of the call it answers. */
  | { role: 'tool'; content: string | ContentPart[]; id: string }

export interface ChatRequest {
  /** A name, a library id or a run id. */
  model: string
  messages: ChatMessage[]
  tools?: ToolFunction[]
  /** 4,000 when absent. */
  maxTokens?: number
  effort?: Effort
  signal?: AbortSignal
  /** Each piece as it comes, in order. */
  onDelta?(piece: WireDelta): void
  for?: RoleName
  run: ChargedRun
}

export interface ChatAnswer {
  text: string
  calls: ModelCall[]
  model: string
  usage: TokenUse
  /** US dollars; null when it can’t be told. */
  cost: number | null
  finish: Finish | null
  /** The thinking setting wasn’t taken. */
  note?: string
  carry?: Carry[]
  unread?: UnreadPart[]
}

/** The built-in roles that a text model does; `agent` needs a model named, others are refused. */
export type LlmRole = 'writer' | 'quick' | 'agent' | (string & {})

/**
 * The one way to ask a language model. Every call is priced and held to the monthly limits before
 * anything is sent. Failures are `TessaryError`s: 400 pictures for a model that sees none, 402 over
 * the limit or no price, 403 not available, 404 no such model, 499 `Stopped`.
 */
export interface Llm {
  /**
   * An answer that fits the contract, asked twice at most. `input` that isn’t text is sent as
   * JSON.
   */
  run<Value>(
    role: LlmRole,
    contract: LlmContract<Value>,
    input: unknown,
    options: LlmRunOptions,
  ): Promise<LlmRunResult<Value>>
  /** One streamed round with tools. */
  chat(request: ChatRequest): Promise<ChatAnswer>
  /** Why a model (the writer’s when absent) can’t write now; undefined when it can. */
  cant(id?: string): string | undefined
}
