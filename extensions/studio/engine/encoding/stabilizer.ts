import { perEngine } from '#packages/engine'
import { ffmpeg, run } from '#packages/media'

type Stabilizer = 'vidstab' | 'deshake'

const state = perEngine(() => ({ here: undefined as Stabilizer | undefined }))

/** What this ffmpeg steadies videos with. */
export async function stabilizer(): Promise<Stabilizer> {
  const stabilizers = state()
  try {
    stabilizers.here ??= (await run(ffmpeg('-filters'), { collectStdout: true })).includes(
      'vidstabtransform',
    )
      ? 'vidstab'
      : 'deshake'
    return stabilizers.here
  } catch {
    // Every ffmpeg has it. The next one who wants to know asks again.
    return 'deshake'
  }
}
