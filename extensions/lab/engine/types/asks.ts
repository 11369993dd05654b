import type { FunctionContext, LabCard } from '#packages/contracts'
import type { BoxTool } from './shelf.ts'

/** What a question to the person needs of the call that asks. */
export type AskingCall = Pick<FunctionContext, 'caller' | 'ask'>

/** What an agent may use only after the person’s yes. */
export type GrantTarget =
  /** A tool’s id, or a session’s key such as "file:<tool>"; `experiment`: its own card is meant. */
  | { tool: string; experiment?: string }
  /** `path`: the file to be written, from the Lab’s home. */
  | { documents: true; path?: string }

/** The words that a question quotes, and whose they are. */
export interface FirstWords {
  who: string
  text: string
}

/** How long a yes holds: the thread that a call belongs to. */
export interface CallThread {
  /** "lab:<experiment or side chat>", "chat:<id>" or "run:<top run>". */
  key: string
  /** "in this chat". */
  words: string
}

export type BoxCard = Extract<LabCard, { kind: 'box' }>

/** A model call that the engine prices: its prompts, or how many; one when absent. */
export interface BoxCall {
  model: string
  prompts?: string[] | number
}

/**
 * A box as an agent writes it, so any field may hold anything: `boxOf` checks it. What was spent and
 * pressed is the engine’s to say.
 */
export interface Box extends Partial<Omit<BoxCard, 'kind' | 'estimate' | 'spent' | 'pressed'>> {
  estimate?: Partial<BoxCard['estimate']>
  calls?: BoxCall | BoxCall[]
  /** The tool that the step installs. */
  tool?: string | BoxTool
}

export type CheckedBox =
  | { ok: true; card: BoxCard; facts: { label: string; value: string }[]; tool?: BoxTool }
  | { ok: false; line: string }

/** What came of a box: a `line` when nothing was asked or the turn stopped, else the button. */
export type BoxPressed =
  | { line: string }
  | {
      label: string
      /** Where a tool goes. */
      where?: 'shelf' | 'here'
      /** All that the experiment’s runs may reach now. */
      sites?: string[]
    }
