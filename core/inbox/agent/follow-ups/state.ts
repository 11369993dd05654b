/** What the agent’s directives are drawn from. Absent where empty. */
export interface FollowUpState {
  /** The message’s thing id. */
  item?: string
  /** Its sender’s name. */
  from?: string
  /** In words. */
  service?: string
  place?: string
  subject?: string
  text: string
  /** What the person said to do. */
  said?: string
  /** The next step that the message proposes, with its project in Code. */
  proposed?: { label: string; project?: string }
  /** Those of Code. */
  projects: { name: string; id: string }[]
}

export const NO_MESSAGE: FollowUpState = { text: '', projects: [] }
