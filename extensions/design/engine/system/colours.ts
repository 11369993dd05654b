/** "#rrggbb"; undefined when the value isn’t a colour that this reads. */
export function hexOf(_value: string): string | undefined {
  throw new Error('not here yet')
}

/** Nine colours from light to dark around a "#rrggbb" colour. */
export function rampOf(_hex: string): string[] {
  throw new Error('not here yet')
}

/** The contrast ratio of two "#rrggbb" colours, with one decimal. */
export function contrast(_a: string, _b: string): number {
  throw new Error('not here yet')
}

export function levelOf(_ratio: number): 'AAA' | 'AA' | 'AA large' | 'low' {
  throw new Error('not here yet')
}
