import { perEngine } from '#packages/engine'
import { ffmpeg } from './programs.ts'
import { run } from './run.ts'

const chip = perEngine(() => ({ usable: undefined as Promise<boolean> | undefined }))

/** Whether ffmpeg can use a Mac’s video chip here. It is asked once. */
export async function hasVideoToolbox(): Promise<boolean> {
  const state = chip()
  state.usable ??= askFfmpeg()
  try {
    return await state.usable
  } catch (error) {
    state.usable = undefined
    throw error
  }
}

async function askFfmpeg() {
  const lists = await Promise.all(
    ['-hwaccels', '-encoders'].map((list) => run(ffmpeg(list), { collectStdout: true })),
  )
  return lists.every((text) => text.includes('videotoolbox'))
}
