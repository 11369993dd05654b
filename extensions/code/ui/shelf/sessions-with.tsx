import { FoundWords, withoutMarks } from '#packages/parts/src/found-words/index.ts'
import { go, Loaded, Logo, useRead, useRested, when } from '#packages/ui'
import type { FoundSession } from '../../engine/types.ts'
import { sessionPlace } from '../places.ts'
import { SessionState } from '../project/session-state.tsx'

/** The sessions that hold some words, with the place where they stand. */
export function SessionsWith({ words, open }: { words: string; open?: string }) {
  const query = useRested(words)
  const reading = useRead<FoundSession[]>(`/code/search?${new URLSearchParams({ q: query })}`)
  return (
    <Loaded reading={reading} doing="Looking">
      {(sessions) =>
        sessions.length === 0 ? (
          <p className="code-none">No session with these words.</p>
        ) : (
          <ul className="code-results" aria-label="Sessions with these words">
            {sessions.map((session) => {
              const { id, title, helper, project, projectName, at, excerpt } = session
              return (
                <li key={id}>
                  <button
                    type="button"
                    aria-current={id === open || undefined}
                    onClick={() => go(sessionPlace(project, id))}
                  >
                    <Logo id={helper} size={14} />
                    <b>
                      <FoundWords text={title} query={query} />
                    </b>
                    <small>
                      {projectName} · {when(at)} <SessionState session={session} />
                    </small>
                    {excerpt && (
                      <span>
                        <FoundWords text={withoutMarks(excerpt)} query={query} />
                      </span>
                    )}
                  </button>
                </li>
              )
            })}
          </ul>
        )
      }
    </Loaded>
  )
}
