import { notBuilt } from '../not-built.ts'
import type { HelperRequest, NormaliseOptions } from '../types/index.ts'

/** One run of a helper; `files` are those of its folder before it, path to digest. */
export function helperRequest(
  helper: string,
  args: string[],
  folder: string,
  files: Record<string, string> | undefined,
  home: string,
  ids?: NormaliseOptions['ids'],
): HelperRequest {
  return notBuilt('helperRequest', helper, args, folder, files, home, ids)
}
