/** A program and its arguments. No shell ever sees them. */
export type Command = [program: string, ...args: string[]]

export interface RunOptions {
  /** Lets everything else on this computer go first. */
  background?: boolean
  /** Ends the program. */
  signal?: AbortSignal
  /** Ends it after so long; a program that has to be fetched first counts from its start. */
  timeoutMs?: number
  /** Each line as it comes. */
  onStdoutLine?(line: string): void
  onStderrLine?(line: string): void
  /** What it printed is answered. */
  collectStdout?: boolean
}

/** ffmpeg’s arguments of background work: before the first input, before each input, before the output. */
export interface BackgroundArgs {
  global: string[]
  input: string[]
  output: string[]
}

export interface PictureFacts {
  /** Pixels as shown, upright. */
  width: number
  height: number
  /** "jpeg", "png", "heif". */
  format: string
  /** As EXIF has it, from 1 to 8. */
  orientation: number
  /** The clock’s reading when it was taken, as if it were UTC, and its zone ("+02:00") if known. */
  taken?: { clock: number; zone?: string }
  /** Of a moving picture: how long each frame shows, in milliseconds. */
  delays?: number[]
  /** Where the file holds more than one picture: frames, or the pages of a scan. */
  pages?: number
}

export type PictureFormat = 'jpeg' | 'png' | 'webp' | 'avif' | 'gif' | 'tiff'

/** What is done to a picture, in this order, once it stands upright. */
export interface PictureChange {
  /** A frame of a moving picture, from 0. */
  page?: number
  /** Keeps all frames of a moving picture, in a GIF or WebP: it is neither turned nor cut then. */
  moving?: boolean
  /** Degrees clockwise. */
  rotate?: 0 | 90 | 180 | 270
  /** Left to right. */
  flip?: boolean
  /** Fractions of the picture. */
  crop?: { x: number; y: number; w: number; h: number }
  /** Fitted inside, never enlarged; an SVG is drawn at this size. */
  fit?: { width: number; height: number }
  /**
   * Dots an inch at which an SVG is drawn first, 72 for its own size; fewer where it is large. It isn’t
   * enlarged then.
   */
  dpi?: number
  /** What shows through where it is transparent: "#ffffff". */
  onto?: string
  format: PictureFormat
  /** From 1 to 100. */
  quality?: number
  /** A JPEG that takes longer to write and less room, by mozjpeg’s settings. */
  small?: boolean
}

/**
 * Reads and writes pictures in a process of their own, so that one that crashes its decoder fails
 * alone. A source is an absolute path, or the picture itself. Answers are whole files: written beside
 * their place, then renamed.
 */
export interface Pictures {
  facts(source: string | Uint8Array, signal?: AbortSignal): Promise<PictureFacts>
  write(
    source: string | Uint8Array,
    out: string,
    change: PictureChange,
    signal?: AbortSignal,
  ): Promise<{ width: number; height: number }>
  bytes(
    source: string | Uint8Array,
    change: PictureChange,
    signal?: AbortSignal,
  ): Promise<Uint8Array>
  /** Levels of grey, row by row, squeezed to exactly this size. */
  grey(
    source: string | Uint8Array,
    size: { width: number; height: number },
    signal?: AbortSignal,
  ): Promise<Uint8Array>
  /** In the background the process gives way to others and takes two threads at most. */
  pace(background: boolean): void
}
