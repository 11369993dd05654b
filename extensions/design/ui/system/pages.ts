import type { ReactNode } from 'react'
import type { DesignDetail } from '../../engine/types/views.ts'
import type { OpenDesign } from '../views.ts'
import { Assets } from './assets.tsx'
import { Colours } from './colours.tsx'
import { Components } from './components.tsx'
import { Content } from './content.tsx'
import { Icons } from './icons.tsx'
import { Targets } from './targets.tsx'
import { Type } from './type.tsx'

export interface SystemProps {
  design: DesignDetail
  open: OpenDesign
}

interface SystemPage {
  id: string
  label: string
  Page(props: SystemProps): ReactNode
  count?(design: DesignDetail): number
}

/** What a design’s screens share; each page’s address ends in its id. */
export const PAGES: readonly SystemPage[] = [
  { id: 'colours', label: 'Colours', Page: Colours, count: ({ system }) => system.colours.length },
  { id: 'type', label: 'Type', Page: Type },
  { id: 'icons', label: 'Icons', Page: Icons },
  {
    id: 'component',
    label: 'Components',
    Page: Components,
    count: ({ system }) => system.components.length,
  },
  { id: 'assets', label: 'Assets', Page: Assets, count: ({ system }) => system.assets.length },
  { id: 'content', label: 'Content', Page: Content, count: ({ system }) => system.content.length },
  { id: 'targets', label: 'Targets and brand', Page: Targets },
]
