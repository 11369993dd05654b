/** An event that automations may start on, keyed "<origin>.<kind>". */
export interface DeclaredEvent {
  origin: string
  kind: string
  words: string
  /** By filter: the words of what it takes. */
  filters: Record<string, string>
  /** By field: its type word. */
  fields: Record<string, string>
  shapes?: Record<string, string>
  /**
   * Whether an Inbox item is this event: undefined is no, an empty record "only a read can tell",
   * and anything else its own values by field, with what filters compare under `$filters`.
   * `you` is the account’s person. `read` is a fresh read of the item: left out nobody asked for
   * one, null there is none.
   */
  raises?(
    item: Record<string, unknown>,
    you: { id?: string; name?: string; handle?: string } | undefined,
    read?: unknown,
  ): Record<string, unknown> | undefined
}
