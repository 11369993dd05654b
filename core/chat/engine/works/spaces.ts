import { plainReader, type Reading, type WorkReport } from './reading.ts'

interface SpacesWork {
  space: string
  open: string
  automation: { title: string; gate: string; state?: string; needs?: unknown[]; uses?: unknown[] }
  said: string
  change: string
  check: { line: string }
  trial: unknown
  line: string
  now: string
}

/** An automation being written in a space. */
export async function spacesReader(reading: Reading): Promise<WorkReport> {
  const { work, task, plain, read } = reading
  const report = await read<SpacesWork>('spaces.work', { task: task?.id })
  if (!report) return plainReader(reading)

  const { space, automation, said, change, check, trial, line, now, open } = report
  const { gate, state, uses, needs } = automation ?? {}
  return {
    work: {
      title: automation?.title || work.title,
      size: `an automation in ${space}`,
      now: now ?? work.now,
      stage: {
        app: 'spaces',
        thread: true,
        said: said && plain(said),
        gate: automation && {
          line: gate === 'approved' && state ? state : 'Not approved',
          fresh: gate === 'new' || undefined,
        },
        uses: uses?.length ? uses : undefined,
        needs: needs?.length ? needs : undefined,
        check: check?.line,
        trial: trial || undefined,
      },
      sofar: change ? { mark: '✓', text: change } : { mark: '0', text: 'nothing written yet' },
      result: line || state || 'Nothing written',
      open: open ?? work.open,
    },
  }
}
