import { count } from '#packages/contracts'
import { Diff } from '#packages/parts/src/diff/index.ts'
import { Dot } from '#packages/ui'
import type { SubjectShown } from './subject-shown.ts'

const TONES: Record<string, 'ok' | 'ink' | 'warn'> = {
  passed: 'ok',
  skipped: 'ink',
  cancelled: 'ink',
  running: 'ink',
  waiting: 'ink',
  'needs you': 'warn',
}

/** The checks of a pull request, and what it changes. */
export function Pull({ subject }: { subject: SubjectShown }) {
  const { checks = [], files = [], commits } = subject
  const failed = checks.filter(({ state }) => !TONES[state])
  const added = files.reduce((sum, file) => sum + file.added, 0)
  const removed = files.reduce((sum, file) => sum + file.removed, 0)
  return (
    <>
      {checks.length > 0 && (
        <details className="github-fold" open={failed.length > 0}>
          <summary>
            {count(checks.length, 'check')}
            {failed.length > 0 && <span className="k-wrong"> · {failed.length} failed</span>}
          </summary>
          <ul className="github-checks">
            {checks.map(({ name, state, took, said: line }) => (
              <li key={name}>
                <Dot tone={TONES[state] ?? 'bad'} />
                <span>{name}</span>
                <small>{[state, took, line].filter(Boolean).join(' · ')}</small>
              </li>
            ))}
          </ul>
        </details>
      )}
      {files.length > 0 && (
        <details className="github-fold">
          <summary>
            {count(files.length, 'file')} changed
            {commits !== undefined && ` in ${count(commits, 'commit')}`} · +{added} −{removed}
          </summary>
          {files.map(({ path, status, diff }) =>
            diff ? (
              <Diff key={path} diff={diff} />
            ) : (
              <p key={path} className="github-event">
                {path}, {status}
              </p>
            ),
          )}
        </details>
      )}
    </>
  )
}
