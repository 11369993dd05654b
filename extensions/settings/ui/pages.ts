import type { ReactNode } from 'react'
import { bridge, type OwnScreenProps } from '#packages/ui'
import { AccountsNote } from './accounts/accounts-note.tsx'
import { Accounts } from './accounts/index.tsx'
import { Apps } from './apps/index.tsx'
import { Asking } from './asking/index.tsx'
import { General } from './general/index.tsx'
import { Homes } from './homes/index.tsx'
import { ModelsPage } from './models-page.tsx'
import { Spending } from './spending/index.tsx'
import { Themes } from './themes/index.tsx'

export interface PageProps extends Pick<OwnScreenProps, 'go'> {
  /** What follows the page’s id in the address. */
  parts: string[]
}

interface SettingsPage {
  id: string
  title: string
  Page(props: PageProps): ReactNode
  /** Stands at the end of its row in the Shelf. */
  Note?(): ReactNode
}

/** In the order of the Shelf; Settings begins at the first. Failures name them: “Settings › Apps”. */
export const PAGES: SettingsPage[] = [
  { id: 'accounts', title: 'Accounts', Page: Accounts, Note: AccountsNote },
  { id: 'general', title: 'General', Page: General },
  { id: 'models', title: 'Models', Page: ModelsPage },
  { id: 'asking', title: 'Asking first', Page: Asking },
  { id: 'spending', title: 'Spending', Page: Spending },
  { id: 'installed', title: 'Apps', Page: Apps },
  { id: 'themes', title: 'Make it yours', Page: Themes },
  // The engine knows its own home alone.
  ...(bridge.homes ? [{ id: 'homes', title: 'Homes', Page: Homes }] : []),
]

export function pageAt(id = PAGES[0]?.id): SettingsPage | undefined {
  return PAGES.find((page) => page.id === id)
}
