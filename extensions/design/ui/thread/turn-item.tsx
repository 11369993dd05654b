import { took } from '#packages/contracts'
import { Me, Reply } from '#packages/parts/src/chat/index.ts'
import { Fix, Fork, Pill, Pulse } from '#packages/ui'
import type { ThreadTurn } from '../../engine/types/thread.ts'
import { GivenFacts } from './given-facts.tsx'

/** One request: the person’s words, the work, its check and how it ended. */
export function TurnItem({ design, turn }: { design: string; turn: ThreadTurn }) {
  const { you, given, said: replies, steps, check, end, version, options, state } = turn
  return (
    <article className="design-turn">
      {you.text && (
        <Me>
          <p>{you.text}</p>
          {you.on && <small>On {you.on}</small>}
          {you.comments.map(({ n, text, near }) => (
            <small key={n}>
              Comment {n}: {text}
              {near && ` (${near})`}
            </small>
          ))}
        </Me>
      )}
      {given && <GivenFacts given={given} />}
      {steps ? (
        <Fork title={steps.line} state={state === 'wider' ? 'stopped' : state}>
          <ol className="design-steps">
            {steps.list.map(({ words, target, state: its, secs, output, tool }, n) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: steps are only ever added at the end
              <li key={n} className={its} title={tool}>
                {its === 'doing' ? <Pulse>{words}</Pulse> : words}
                {target && <code>{target}</code>}
                <small>
                  {[its === 'failed' && 'failed', secs && took(secs)].filter(Boolean).join(' · ')}
                </small>
                {output && (
                  <details>
                    <summary>What it answered</summary>
                    <pre>{output}</pre>
                  </details>
                )}
              </li>
            ))}
          </ol>
        </Fork>
      ) : (
        state === 'working' && <Pulse>Working</Pulse>
      )}
      {replies.map((text, n) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: replies are only ever added at the end
        <Reply key={n}>{text}</Reply>
      ))}
      {options?.map(({ k, of, line, picked, waiting, turn: its }) => (
        <details key={k} className="design-option-turn">
          <summary>
            Option {k} of {of}: {line} {picked && <Pill tone="ok">Picked</Pill>}
            {waiting && <Pill>waits</Pill>}
          </summary>
          {its && <TurnItem design={design} turn={its} />}
        </details>
      ))}
      {check && (
        <div className={check.ok ? 'design-check' : 'design-check bad'}>
          <p>{check.line}</p>
          <Problems list={check.problems} />
          {check.fixed && (
            <details>
              <summary>{check.fixed.line}</summary>
              <Problems list={check.fixed.problems} />
            </details>
          )}
        </div>
      )}
      {version && (
        <p className="design-version">
          {version.line}
          <small>
            Version {version.n}
            {version.now && ' · the one you see'}
          </small>
        </p>
      )}
      {end && (
        <div className={end.tone === 'failed' ? 'design-end bad' : 'design-end'}>
          <p>{end.line}</p>
          {end.problem && <p>{end.problem}</p>}
          <Fix>{end.fix}</Fix>
          {end.detail && (
            <details>
              <summary>More</summary>
              <pre>{end.detail}</pre>
            </details>
          )}
        </div>
      )}
    </article>
  )
}

function Problems({ list = [] }: { list?: string[] }) {
  if (list.length === 0) return
  return (
    <ul>
      {list.map((problem) => (
        <li key={problem}>{problem}</li>
      ))}
    </ul>
  )
}
