/** A thread with an agent of the screen’s own. */
export interface AgentThread {
  /** The route that answers the thread’s turns: "/talk". */
  talk: string
  /** The function that starts a turn. It is given `session`, `text`, `model` and `effort`. */
  send: string
  /** What else that function is given. */
  input?: Record<string, unknown>
  /** One for each thing keeps each thing’s thread: "item-<id>". */
  session: string
}
