import type { ReactNode } from 'react'

/** What a call answers. */
export type ScreenCard = {
  /** "done", "failed" or "needs_you". */
  state: string
  summary: string
  data?: unknown
  /** US dollars. */
  cost?: number
  /** A place in the window that shows what came of it. */
  open?: string
  error?: { line: string; detail?: string; fix?: string }
}

/** What a screen is given, and its Shelf and Side. */
export type OwnScreenProps = {
  /** Where it is: what follows its id in the window’s address, "" at its start. */
  route: string
  go(route: string): void
  read<Answer = unknown>(route: string): Promise<Answer>
  call(name: string, input?: Record<string, unknown>): Promise<ScreenCard>
}

/** What ui/index.tsx exports. */
export type OwnScreenModule = {
  default(props: OwnScreenProps): ReactNode
  /** The left column: what there is to pick. */
  Shelf?(props: OwnScreenProps): ReactNode
  /** The right column; it folds when it returns nothing. */
  Side?(props: OwnScreenProps): ReactNode
}
