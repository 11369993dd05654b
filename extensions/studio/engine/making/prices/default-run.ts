import type { GridTask, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunFacts, RunParams } from '../types/prices.ts'
import { imageResolution } from './run-inputs.ts'
import { settle } from './settle.ts'

const LABELS: Partial<Record<TaskId, string>> = {
  vdesc: '1 min video',
  transcript: '1 min of speech',
  caption: '1 photo',
  clip: '1 clip',
  song: '1 song',
  read: 'a few words read out',
  sfx: '1 sound',
}

/** The run whose price is shown before anything is attached, and its words: "5 s · 720p · sound". */
export function defaultRun(
  entry: ModelEntry,
  task: GridTask,
): { params: RunParams; facts: RunFacts; label: string } {
  const clips =
    task.needs === 'video'
      ? [{ width: 1280, height: 720, duration: clipSeconds(entry, task.id) }]
      : []
  const [clip] = clips
  const { params } = settle(
    task,
    entry,
    { count: 1 },
    clip ? { source: { kind: 'video', ...clip } } : {},
  )
  const facts: RunFacts = {
    prompt: '',
    images: task.needs === 'image' ? [{ width: 1024, height: 1024 }] : [],
    videos: clips,
    audioSeconds: task.id === 'transcript' ? 60 : 0,
  }
  return { params, facts, label: runLabel(entry, task, params, clip?.duration) }
}

function clipSeconds({ video }: ModelEntry, task: TaskId): number {
  if (task === 'vdesc') return 60
  return task === 'vup' || task === 'vedit' || video?.tool ? 10 : 5
}

function runLabel(
  entry: ModelEntry,
  { id, output }: GridTask,
  params: RunParams,
  clip: number | undefined,
): string {
  const { image, video } = entry
  const { seconds, resolution, quality, scale, audio } = params
  if (output === 'image') {
    const size = imageResolution(entry, id, params)
    return dotted('1 image', image?.qualities && quality, size)
  }
  if (output !== 'video') return LABELS[id] ?? '1 question'
  if (id === 'vup') return `10 s 720p clip × ${scale}`
  if (id === 'vedit') return video?.tool ? '10 s clip' : dotted(`${clip} s clip`, resolution)
  if (id === 'extend') {
    const further = dotted(`+${seconds} s`, resolution)
    return video?.tool ? further : `${clip} s clip ${further}`
  }
  const sound = audio ? 'sound' : 'silent'
  return dotted(`${seconds} s`, resolution, video?.sound === 'choice' && sound)
}

function dotted(...parts: (string | false | undefined)[]): string {
  return parts.filter(Boolean).join(' · ')
}
