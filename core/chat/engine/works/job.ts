import type { Engine } from '#packages/engine'
import type { Reader } from './reading.ts'

/** A call that runs on in the background. */
export function jobReader({ background }: Pick<Engine, 'background'>): Reader {
  return ({ work, run, card }) => {
    const job = run?.job
    const end = job?.end
    const lines = end ? end.lines : run && background.read(run.id)?.lines
    const failed = end?.state === 'failed'
    const summary = end && !failed ? end.summary : card?.summary
    const exit = typeof end?.exit === 'number' ? ` · exit ${end.exit}` : ''
    const doing =
      run?.state === 'waiting'
        ? 'Waiting for your answer'
        : (work.steps.findLast(({ text }) => text)?.text ?? 'Running')
    return {
      work: {
        title: job?.words || work.title,
        now: doing,
        stage: {
          app: work.app,
          summary: summary || undefined,
          lines: lines?.length ? lines : undefined,
        },
        result: end && `${end.head.split(' · ')[0]}${exit}`,
        line: failed ? end.error?.line || end.summary || 'It couldn’t finish.' : undefined,
      },
    }
  }
}
