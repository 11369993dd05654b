import { notBuilt } from '../../state/not-built.ts'
import { uploadsConfig } from '../models/keys.ts'
import type { PreparedSound, PreparedVideo } from '../types/media.ts'
import type { MakingRequest } from '../types/records.ts'

export const UPLOADS_MISSING =
  'Sending a clip needs your upload bucket: add it in Settings › Accounts.'

export function uploadsReady(): boolean {
  return uploadsConfig() !== undefined
}

/** Puts a prepared file into the person’s bucket, unless it lies there; gives a link that expires. */
export async function uploadClip(
  request: MakingRequest,
  file: Pick<PreparedVideo | PreparedSound, 'path' | 'prepId' | 'bytes'>,
  { kind = 'video', signal }: { kind?: 'video' | 'audio'; signal?: AbortSignal } = {},
): Promise<string> {
  return notBuilt('uploads', request, file, kind, signal)
}

/** The keys of all that a project’s requests uploaded, each once. */
export function projectUploadKeys(project: string): string[] {
  return notBuilt('uploads', project)
}
