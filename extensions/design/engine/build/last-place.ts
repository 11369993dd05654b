import type { DesignProject } from '../types/project.ts'

/** Where the design was last sent to be built: "here", or a Code project’s id. */
export function buildIn(_project: DesignProject): string | undefined {
  throw new Error('not here yet')
}

export function rememberIn(_project: DesignProject, _place: string): void {
  throw new Error('not here yet')
}
