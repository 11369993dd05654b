import type { DrawAsk, DrawWork } from '../types/drawing.ts'
import type { DesignOption, DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'

/** Draws `n` answers to one request side by side, those that failed included. */
export async function drawOptions(
  _project: DesignProject,
  _ask: DrawAsk,
  _work: DrawWork,
  _n: number,
): Promise<DesignOption[]> {
  throw new Error('not here yet')
}

export function pickOption(_project: DesignProject, _option: string): VersionRow {
  throw new Error('not here yet')
}

/** Lets a design’s options go; the design stays as it is. */
export function dropOptions(_project: DesignProject): void {
  throw new Error('not here yet')
}

/** Where an option’s files are. */
export function optionDir(_project: DesignProject, _option: string): string {
  throw new Error('not here yet')
}
