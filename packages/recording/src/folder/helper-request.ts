import { digest } from '../normal/digest.ts'
import { stabiliseText } from '../normal/stabilise.ts'
import type { HelperRequest, NormaliseOptions } from '../types/index.ts'

const IN_GIT = /(?:^|\/)\.git\//

/**
 * One run of a helper; `files` are those of its folder before it, path to digest. Of a digest with a
 * second one after "-", the first counts, which is the same in every run.
 */
export function helperRequest(
  helper: string,
  args: string[],
  folder: string,
  files: Record<string, string> | undefined,
  home: string,
  ids?: NormaliseOptions['ids'],
): HelperRequest {
  const options: NormaliseOptions = { home, ids }
  return {
    helper,
    args: args.map((arg) => stabiliseText(arg, options)),
    folder: stabiliseText(folder, options),
    files: files ? digestOf(files) : '-',
  }
}

function digestOf(files: Record<string, string>): string {
  const counted = Object.entries(files)
    .filter(([path]) => !IN_GIT.test(path))
    .map(([path, name]) => [path, name.replace(/-.*/, '')])
  return digest(JSON.stringify(Object.fromEntries(counted)))
}
