import { Fork, usd } from '#packages/ui'
import { Me } from '../../chat/thread/me.tsx'
import { PlaceLink } from '../../chat/thread/place-link.tsx'
import { Reply } from '../../chat/thread/reply.tsx'
import { DiffCounts } from '../../diff/index.ts'
import { ProgramRun } from '../runs/run.tsx'
import { RunSteps } from '../runs/run-steps.tsx'
import type { ProgramLine } from '../types.ts'

/** One line of the thread beside a program. */
export function Line({ line, runs }: { line: ProgramLine; runs: string }) {
  switch (line.kind) {
    case 'person':
      return <Me>{line.text}</Me>
    case 'agent':
      return (
        <div className="c-answer">
          {line.steps.length > 0 && <Fork title={line.steps.join(' · ')} state="done" />}
          {line.text && <Reply>{line.text}</Reply>}
        </div>
      )
    case 'change':
      return (
        <div className="p-change">
          <p className="c-note">{line.line}</p>
          <ul>
            {line.files.map(({ path, added, removed }) => (
              <li key={path}>
                {path} <DiffCounts added={added} removed={removed} />
              </li>
            ))}
          </ul>
        </div>
      )
    case 'check':
      return (
        <Fork title={line.line} state={stateOfCheck(line.state)} facts={[usd(line.cost)]}>
          <RunSteps id={line.run} runs={runs} />
        </Fork>
      )
    case 'run':
      return <ProgramRun run={line.run} runs={runs} />
    case 'started':
      return (
        <p className="c-note">
          {line.line} <PlaceLink to={line.open}>{line.title}</PlaceLink>
        </p>
      )
    case 'proposal':
      return <p className="c-note">{[line.line, line.sub, ...(line.inner ?? [])].join('\n')}</p>
    case 'approved':
    case 'put-back':
      return <p className="c-note">{line.line}</p>
    case 'note':
      return <p className="c-note">{line.text}</p>
  }
}

function stateOfCheck(state: string) {
  return state === 'failed' || state === 'stopped' ? state : 'done'
}
