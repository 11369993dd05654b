import type { CaptureLevel } from './model.ts'

export type MacTool = 'objectcapture' | 'lift'

/** Whether a small tool can be had on this Mac; `line` and `fix` are shown as they stand. */
export type ToolReady =
  /** Without a path it can still be built. `built` is how many seconds that took. */
  { ok: true; path?: string; built?: number } | { ok: false; line: string; fix: string }

export interface CaptureInput {
  /** Paths on this computer. */
  photos?: string[]
  video?: string
  level?: CaptureLevel
  name?: string
  model?: string
}

export interface CapturePrice {
  /** Photos, or the frames of a video that was cut before. */
  count: number
  video: boolean
  level: CaptureLevel
  levels: { level: CaptureLevel; name: string; apple: string; line: string; minutes: string }[]
  line: string
  refusal?: string
  fix?: string
}
