import { perEngine } from '#packages/engine'
import { runTool } from '../conversions/run-tool.ts'

const options = perEngine(() => new Map<string, string>())

/** Has this pandoc put pictures into a page. It was renamed in 2.19: https://pandoc.org/releases.html */
export async function embedOption(program: string): Promise<string> {
  const before = options().get(program)
  if (before) return before
  const { out } = await runTool(program, ['--version'], { what: 'The document converter' })
  const [, major = 0, minor = 0] = /^pandoc\S* (\d+)\.(\d+)/.exec(out) ?? []
  const isOld = Number(major) < 2 || (Number(major) === 2 && Number(minor) < 19)
  const option = isOld ? '--self-contained' : '--embed-resources'
  options().set(program, option)
  return option
}
