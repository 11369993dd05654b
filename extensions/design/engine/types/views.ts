import type { ThingRef } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { FigmaProgress } from '../figma/progress.ts'
import type { DrawFailure, DrawScope, StepState } from './drawing.ts'
import type { About, BuildState, DesignProject } from './project.ts'
import type { CommentRow, MadeFor, RefFrame, ScreenRow, SizeWord, VersionBy } from './rows.ts'
import type { SystemView } from './system-view.ts'
import type { WhoChoices, WhoPick } from './who.ts'

/** What the window reads of Design. Fields without a value are left out. */
export interface DesignHome {
  /** By their last change, newest first. */
  projects: DesignSummary[]
  recent: RecentScreen[]
  choices: WhoChoices
  svgChoices: WhoChoices
  drawnBy: WhoPick
  svgDrawnBy: WhoPick
}

export interface DesignSummary {
  id: string
  name: string
  kind?: 'svg'
  screens: number
  /** Only of an SVG design. */
  variations?: number
  drawing: 0 | 1
  /** How many screens are in either state. */
  review: number
  agreed: number
  from: DesignProject['from']
  picture?: string
  /** Its pages are HTML files from before. */
  old?: true
  /** The first screen on each target, when there are several. */
  pictures?: { target: TargetId; picture: string }[]
  target: TargetId
  targets: TargetId[]
  at: number
}

export interface RecentScreen {
  id: string
  /** The design’s name. */
  project: string
  projectId: string
  screen: string
  name: string
  state: ScreenRow['state']
  /** How many are open. */
  comments: number
  picture?: string
  error?: string
  size?: { w: number; h: number }
  at: number
}

/** A design with everything that its screens show, whatever its kind. */
export interface DesignDetail {
  id: string
  name: string
  at: number
  from: DesignProject['from']
  /** Only of a design from before. */
  old?: { pages: number }
  screens: ScreenView[]
  /** The one it opens on. */
  target: TargetId
  targets: TargetId[]
  /** The one shown. */
  on: TargetId
  system: SystemView
  /** Newest first. */
  versions: VersionEntry[]
  version: number
  /** Changes with anything that is shown. */
  rev: string
  drawing?: DrawingProgress
  error?: DrawFailure
  wider?: { why: string; request: string; scope: DrawScope }
  options?: { id: string; scope: DrawScope; request: string; options: OptionEntry[] }
  refs: RefEntry[]
  about: AboutView
  figma?: FigmaProgress
  choices: WhoChoices
  drawnBy: WhoPick
  madeFor?: MadeFor
  /** "Your work › Design › Shop". */
  folder: string
  code?: DesignProject['code']
  build?: Pick<BuildState, 'state' | 'where' | 'name'>
  /** The line of the version that Undo takes back. */
  undo?: string
  svg?: SvgView
}

export interface ScreenView {
  id: string
  name: string
  about: string
  state: ScreenRow['state']
  order: number
  states: { id: string; name: string }[]
  sizes: SizeWord[]
  from?: ScreenRow['from']
  comments: CommentEntry[]
  pos?: { x: number; y: number }
  version: number
  /** Names of the components that its file imports. */
  uses: string[]
  /** It uses none. */
  own?: true
  /** Ids of the screens that it links to. */
  links: string[]
  picture?: string
  noPicture?: string
  error?: string
  drawing?: true
  ref?: ThingRef
  madeFor?: MadeFor
  file: string
  direction: { reads: 'ltr' | 'rtl'; own: boolean }
  size: { w: number; h: number }
  device: TargetId
  ownSize?: true
  on: TargetId[]
  layouts: LayoutEntry[]
}

export interface LayoutEntry {
  target: TargetId
  own: boolean
  picture?: string
  error?: string
  size: { w: number; h: number }
}

export interface DrawingProgress {
  what: string
  scope: DrawScope
  screens: string[]
  steps: { text: string; state: StepState }[]
  started: number
  secs: number
  /** 0 to 0.95. */
  progress: number
  /** Seconds. */
  left: number
  by: string
  next?: string
}

export interface CommentEntry {
  id: string
  n: number
  x: number
  y: number
  at?: string
  ex?: number
  ey?: number
  text: string
  by: CommentRow['by']
  when: number
  state: CommentRow['state']
  answeredIn?: number
  line?: string
  target: TargetId
}

export interface VersionEntry {
  n: number
  by: VersionBy
  who: string
  /** Its name. */
  model?: string
  line: string
  request?: string
  changes: string[]
  screens: string[]
  components: string[]
  colours: boolean
  at: number
  usd?: number
  backTo?: number
}

export interface OptionEntry {
  id: string
  k: number
  of: number
  line: string
  changes: string[]
  screens: string[]
  error?: string
}

export interface RefEntry {
  id: string
  name: string
  from: RefFrame['from']
  picture: string
  w: number
  h: number
  figma?: { fileName: string; link: string }
  comments: RefFrame['comments']
  page?: string
  group: { id: string; name: string }
  section?: string
  pending?: true
  missing?: string
  sharp?: true
}

export interface AboutView extends Pick<About, 'kind' | 'folder' | 'project' | 'line'> {
  place?: string
  refs: { i: number; kind: string; ref: string; name: string; line?: string; src?: string }[]
}

export interface SvgView {
  variations: VariationEntry[]
  main?: string
  place: string
  ask?: AskView
  /** How many the next ask draws unless the person says otherwise. */
  count: number
  counts: number[]
}

export interface VariationEntry {
  file: string
  name: string
  picture: string
  line: string
  w: number
  h: number
  path: string
  asked?: string
}

/** The newest ask, under the variations. */
export interface AskView {
  id: string
  at: number
  words: string
  n: number
  state: 'working' | 'done' | 'failed' | 'stopped'
  who: string
  how: string
  count: string
  more: string
  by: WhoPick
  from?: string
  candidates: {
    id: string
    k: number
    name: string
    idea: string
    state: 'waiting' | 'drawing' | 'done' | 'failed'
    line: string
    secs?: number
    file?: string
    picture?: string
    why?: string
  }[]
}
