import { count } from '#packages/contracts'
import { Label, when } from '#packages/ui'
import type { ProjectView } from '../../engine/types.ts'
import { projectPlace } from '../places.ts'
import { SessionState } from '../project/session-state.tsx'

const KINDS = { app: 'App', site: 'Site', script: 'Scripts' }

/** The projects, each with the last that was done in it. */
export function ProjectCards({ projects }: { projects: readonly ProjectView[] }) {
  return (
    <>
      <Label aside={projects.length}>Projects</Label>
      <ul className="code-projects">
        {projects.map(({ id, name, path, kind, changedAt, sessions }) => {
          const [last] = sessions
          return (
            <li key={id}>
              <a href={projectPlace(id)}>
                <b>{name}</b>
                <small className="code-path">{path}</small>
                {last && <span className="code-last">{last.title}</span>}
                <span className="code-facts">
                  {last && <SessionState session={last} />}
                  <span>
                    {KINDS[kind]}
                    {sessions.length > 0 && ` · ${count(sessions.length, 'session')}`}
                  </span>
                  <time>{when(changedAt)}</time>
                </span>
              </a>
            </li>
          )
        })}
      </ul>
    </>
  )
}
