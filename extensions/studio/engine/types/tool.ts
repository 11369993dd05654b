import type { Segment } from './item.ts'
import type { Steadying, Turn } from './media.ts'

/** Where a result goes: a new item, the item’s own file, or a new item on the Stash. */
export type SaveMode = 'new' | 'replace' | 'stash'

export type ToolId =
  | 'stabilize'
  | 'loop'
  | 'speed'
  | 'still'
  | 'mute'
  | 'crop'
  | 'rotate'
  | 'resize'
  | 'compress'
  | 'gif'
  | 'slowmo'

/** A checked request: each tool’s own fields are there. */
export type ToolRequest = { mode: SaveMode } & (
  | { tool: 'stabilize'; level: Steadying; zoom: boolean }
  | { tool: 'loop'; loop: 'seamless' | 'bounce'; repeat: 1 | 2 | 3 }
  | { tool: 'speed'; speed: 0.25 | 0.5 | 2 | 4 }
  /** `t` in seconds; `frame` for a GIF. */
  | { tool: 'still'; t: number; frame?: number }
  | { tool: 'mute' }
  /** Fractions of the picture. */
  | { tool: 'crop'; crop: { x: number; y: number; w: number; h: number } }
  | { tool: 'rotate'; rotate: Turn; flip: boolean }
  | { tool: 'resize'; size: number }
  | { tool: 'compress'; targetMB?: number }
  | { tool: 'gif'; gif: { start: number; length: number; width: number; fps: number } }
  | { tool: 'slowmo'; slow: 1 | 0.5 | 0.25 }
)

export interface EditRequest {
  /** What stays, in order of `start`. */
  segments: Segment[]
  rotate: Turn
  flip: boolean
  mute: boolean
  stabilize: 'off' | Steadying
  stabilizeZoom: boolean
  mode: SaveMode
  /** Only when they change something. */
  adjust?: Adjustments
}

/** From -1 to 1 with 0 for no change; `sharpness` from 0. */
export interface Adjustments {
  /** The person took Studio’s own values. */
  auto: boolean
  brightness: number
  exposure: number
  contrast: number
  saturation: number
  shadows: number
  highlights: number
  vibrance: number
  warmth: number
  tint: number
  sharpness: number
}
