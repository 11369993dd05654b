/** What the agent that makes an extension is told at a turn’s start. */
export interface MakerState {
  /** Both empty when there is nothing yet. */
  id: string
  name: string
  /** Its id still follows its name. */
  fromName?: true
  /** What it has now, in lines. */
  now: string
  /** Where it writes; empty without one. */
  folder: string
}
