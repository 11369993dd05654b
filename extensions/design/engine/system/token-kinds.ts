import type { TokenVar } from './tokens.ts'

export function isColour(_token: TokenVar): boolean {
  throw new Error('not here yet')
}

export function isType(_token: TokenVar): boolean {
  throw new Error('not here yet')
}

export function isRadius(_token: TokenVar): boolean {
  throw new Error('not here yet')
}

export function isSpace(_token: TokenVar): boolean {
  throw new Error('not here yet')
}

/** "--on-primary" is "On primary". */
export function labelOf(_name: string): string {
  throw new Error('not here yet')
}

/** The first family, or "the system font", the size in pixels and the weight of a type role. */
export function fontOf(_value: string): { font: string; size: number; weight: number } {
  throw new Error('not here yet')
}

/** A design’s fonts in one line: "Inter and the system font". */
export function typeLine(_fonts: string[]): string {
  throw new Error('not here yet')
}
