import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { pictures } from '#packages/media'
import type { OutputKind } from '../making/types/records.ts'
import { backgroundQos } from '../queue/policy.ts'
import { probeSound, probeVideo } from '../reading/probe.ts'
import { atMost, writeFrame } from '../reading/write-frame.ts'
import { hooks } from '../state/hooks.ts'
import { writeWhole } from '../state/make-once.ts'
import type { FileFacts } from '../types/input.ts'

/** Measures a file that a model delivered, and writes the thumbnail of its result. */
export async function describeFile(
  kind: OutputKind,
  file: string,
  output: string,
): Promise<FileFacts> {
  const nothing: FileFacts = { width: null, height: null, duration: null, thumb: null }
  if (kind !== 'image' && kind !== 'video') {
    const { seconds = null } = await probeSound(file)
    return { ...nothing, duration: seconds }
  }
  const thumb = hooks.outputThumb(output) ?? null
  if (thumb) await mkdir(dirname(thumb), { recursive: true })

  if (kind === 'image') {
    const { width, height } = await pictures().facts(file)
    const fit = { width: 480, height: 960 }
    const change = { fit, onto: '#ffffff', format: 'jpeg', quality: 80 } as const
    if (thumb) await pictures().write(file, thumb, change)
    return { ...nothing, width, height, thumb }
  }
  const { width, height, duration } = await probeVideo(file)
  // Many films begin black.
  const frame = { at: Math.min(1, (duration ?? 0) / 10), filter: atMost(480) }
  const work = { background: backgroundQos() }
  if (thumb) await writeWhole(thumb, (out) => writeFrame(file, out, frame, work))
  return { width, height, duration, thumb }
}
