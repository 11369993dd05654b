import type { GateState, RunView, ThreadLine } from '#packages/programs'

/** A run, with what its space says of it. */
export type ShownRun = RunView & {
  /** Results that it kept in its space. */
  kept?: { title: string; open?: string }[]
  /** Lines that it sent to the notifications. */
  told?: string[]
}

export type ProgramLine = ThreadLine | { kind: 'run'; at: number; run: ShownRun }
export type LineOf<Kind extends ProgramLine['kind']> = Extract<ProgramLine, { kind: Kind }>

/** What an approval looks at, as the views of automations have it. */
export interface ShownGate {
  gate: GateState
  /** The gate in words. */
  state: string
  /** Of what is shown. The approval sends it back. */
  hash?: string
}

/** A program as a picture: boxes in columns and lanes, and the lines between them. */
export interface ProgramPicture {
  steps: PictureStep[]
  joins: { from: string; to: string }[]
}

export interface PictureStep {
  id: string
  kind: 'connector' | 'function' | 'model' | 'helper' | 'memory' | 'engine'
  /** The id of the logo it bears. */
  mark?: string
  word: string
  slot: string
  says: string
  diamond?: true
  /** 0 for what starts the program. */
  col: number
  /** In halves; 0 is the middle. */
  lane: number
}
