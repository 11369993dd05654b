import type { ReactNode } from 'react'
import type { OwnScreenProps } from '#packages/ui'
import { AddPage } from './add/add-page.tsx'
import { ComparePage } from './library/compare.tsx'
import { LibraryPage } from './library/library.tsx'
import { HerePage } from './month/here.tsx'
import { MonthPage } from './month/month.tsx'
import { WhoPage } from './who/who.tsx'

export interface PageProps extends Pick<OwnScreenProps, 'go'> {
  /** What follows the page’s word in the address. */
  parts: string[]
}

/** By the first word of their address; no model’s id is one of them. */
export const PAGES: Readonly<Record<string, (props: PageProps) => ReactNode>> = {
  '': LibraryPage,
  /** "kind/image", "at/openrouter" */
  kind: ({ parts, go }) => LibraryPage({ kind: parts[0], go }),
  at: ({ parts, go }) => LibraryPage({ at: parts[0], go }),
  compare: ComparePage,
  add: AddPage,
  who: WhoPage,
  month: MonthPage,
  here: HerePage,
}
