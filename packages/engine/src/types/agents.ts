import type {
  AgentDef,
  AgentDeps,
  ChatRecord,
  ParityHooks,
  TurnInput,
  TurnResult,
} from '#packages/agent'

/** A turn as an app asks for it. */
export interface AgentTurn<State = unknown> extends TurnInput<State> {
  /** The most tokens of one answer; 4,000 when absent. */
  maxTokens?: number
  /** The judge picks the functions that the message likely needs. */
  judged?: boolean
  /** The turn reads the person’s spaces, and unlocks those that the message names. */
  spaces?: boolean
  /** The app’s own ways in the place of the command tools’. */
  parity?: ParityHooks
}

/** The agents’ way to this engine: its functions, models and sessions, and the coding helpers. */
export interface Agents {
  /**
   * One turn, under a run that its caller opens before and ends after. A stop of that run ends it;
   * a failed turn throws. What it spends is charged to the run, which names the worker’s provider
   * from the start.
   */
  turn<State>(agent: AgentDef<State>, input: AgentTurn<State>): Promise<TurnResult>
  /** The sessions, as turns write them. */
  record: ChatRecord
  /** The coding helpers’ drivers by their id; empty for a helper that isn’t here. */
  drivers: NonNullable<AgentDeps['helpers']>
}
