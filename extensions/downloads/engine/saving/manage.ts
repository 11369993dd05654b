import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { DownloadAction, ManageAnswer } from '../types/calls.ts'

/** Throws 404 for an unknown download. */
export async function manage(
  id: string,
  action: DownloadAction,
  ctx: FunctionContext,
): Promise<ManageAnswer> {
  return notBuilt('manage', id, action, ctx)
}

/** Stops a download as the person does. One that isn’t going stays as it is. */
export function stopDownload(id: string): ManageAnswer {
  return notBuilt('stopDownload', id)
}
