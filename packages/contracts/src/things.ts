/** What runs, tasks and cards keep of a thing. */
export interface ThingRef {
  id: string
  app: string
  kind: string
  title: string
  /** The place in the window that shows it ("#/…"). */
  open: string
}

/** An item that an app made or keeps, which other apps may use. */
export interface Thing extends ThingRef {
  /** When it was made or last changed, in milliseconds since the epoch. */
  at: number
  from?: { app: string; label: string; ref?: ThingRef }
  /** The thing that it belongs to, by its id: a screen’s design, a session’s project. */
  within?: string
  /** The spaces that claim it; filled at each read, never from the row. */
  spaces: string[]
  [more: string]: unknown
}

/** What an app gives to add a thing; `at` is now and `spaces` empty when absent. */
export type NewThing = ThingRef & {
  at?: number
  from?: Thing['from']
  within?: string
  spaces?: string[]
  [more: string]: unknown
}

/** One hand-off that a thing offers: the app that takes it, and the words on the button. */
export interface ThingUse {
  to: string
  label: string
}

/** What an app answers when it is handed a thing. */
export interface UseAnswer {
  said: string
  open?: string
}
