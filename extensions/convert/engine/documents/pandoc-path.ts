import { notBuilt } from '../state/not-built.ts'

/** The pandoc that people installed. A Mac has one of Convert’s own instead. */
export function pandocOnPath(
  env: NodeJS.ProcessEnv = process.env,
  platform: string = process.platform,
): string | undefined {
  return notBuilt('pandocOnPath', env, platform)
}

/** The pandoc to use now, without fetching one. */
export function pandocPath(): string | undefined {
  return notBuilt('pandocPath')
}
