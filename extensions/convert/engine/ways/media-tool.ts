import { find } from '#packages/os'
import { findTool, hostArch, sourceOf } from '#packages/store'
import { convertState } from '../state/convert-state.ts'

/** Where ffmpeg or ffprobe is now. */
export function mediaTool(name: 'ffmpeg' | 'ffprobe'): string | undefined {
  return findTool(name, convertState().e.store.paths.cache) ?? find(name) ?? undefined
}

/** Whether videos and sounds can be made here: ffmpeg is fetched at its first use, where there is a build. */
export function hasFfmpeg(): boolean {
  return Boolean(mediaTool('ffmpeg') ?? sourceOf('ffmpeg', process.platform, hostArch()))
}
