/** The plot for a new island; near that one when it is given. */
export function nextPlot(_taken: readonly number[], _near?: number): number {
  throw new Error('not here yet')
}

export function isPlot(_value: unknown): _value is number {
  throw new Error('not here yet')
}

/** The plots of a group’s people once they are brought together around the one at `stay`. */
export function groupPlots(
  _taken: readonly number[],
  _plots: readonly number[],
  _stay = 0,
): number[] {
  throw new Error('not here yet')
}

/** The plot on which the k-th island stood before plots were kept. */
export function plotBefore(_k: number): number {
  throw new Error('not here yet')
}
