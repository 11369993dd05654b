import type { Engine } from '#packages/engine'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { StorageHandle, Table } from '#packages/store'
import type { DrawAsk, Drawn, DrawWork, OnStep, StepState, SvgAsked } from './drawing.ts'
import type { DesignProject } from './project.ts'
import type {
  CommentRow,
  DrawnBy,
  OldPage,
  OldPageVersion,
  RefFrame,
  ScreenRow,
  StateRow,
  VersionRow,
} from './rows.ts'

/** What every module of Design reaches the engine and the designs’ rows through. */
export interface DesignStore {
  e: Engine
  h: StorageHandle
  projects: Table<DesignProject>
  screens: Table<ScreenRow>
  history: Table<VersionRow>
  comments: Table<CommentRow>
  states: Table<StateRow>
  refs: Table<RefFrame>
  pages: Table<OldPage>
  versions: Table<OldPageVersion>
}

/** What a design’s life calls of the modules above it, which fill it in as they start. */
export interface DesignHooks {
  /** Lays a new design’s folder out. */
  made(project: DesignProject, targets?: TargetId[]): void
  /**
   * Draws one request into a folder. `key` is the design’s id, or "<id>~<option>" for an option.
   * When it throws, the folder is as it was.
   */
  drawInFolder(
    dir: string,
    name: string,
    key: string,
    ask: DrawAsk,
    work: DrawWork,
    step: OnStep,
  ): Promise<Drawn>
  /** Ends what was asked of an SVG design when a restart cut it; what had come becomes a version. */
  endCutAsks(project: DesignProject): void
  /** Ends the thread of a draw that a restart cut; answers the line written. */
  threadStopped(project: DesignProject, cut: CutDraw): string | undefined
  threadLine(project: DesignProject, text: string, open?: string): void
  /** Deletes the sessions of a design and of its options. */
  forgetSessions(project: string): void
  drawSvg(project: DesignProject, order: SvgOrder): Promise<SvgDrawn>
  makeSvgDesign(fields: NewDesign): DesignProject
  layoutSvg(project: DesignProject): void
  copySvg(from: DesignProject, to: DesignProject): void
  renameSvg(dir: string, name: string): void
}

export interface CutDraw {
  turn: string
  started: number
  by?: DrawnBy
  /** Who drew, in words. */
  who: string
}

/** What a new design is made from; all but its name has a default. */
export type NewDesign = Pick<DesignProject, 'name'> &
  Partial<
    Pick<
      DesignProject,
      'kind' | 'from' | 'drawnBy' | 'model' | 'size' | 'about' | 'refs' | 'madeFor'
    >
  > & { targets?: TargetId[] }

export interface SvgOrder extends Pick<SvgAsked, 'from' | 'again'> {
  request: string
  n: number
  work: DrawWork
  step(text: string, state: StepState): void
  kind?: SvgAsked['as']
}

export interface SvgDrawn {
  /** Absent when nothing changed. */
  v?: VersionRow
  made: { file: string; name: string }[]
  /** US dollars. */
  usd: number
}
