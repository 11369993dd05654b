import { count } from '#packages/contracts'
import { Label, when } from '#packages/ui'
import type { RecentScreen } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import { place } from '../places.ts'

const STATES = { review: 'to review', agreed: 'agreed', drawing: 'drawing' }

/** The screens that changed last, over all designs. */
export function RecentScreens({ screens }: { screens: RecentScreen[] }) {
  if (screens.length === 0) return
  return (
    <section>
      <Label>Latest screens</Label>
      <ul className="design-cards small">
        {screens.map(({ id, projectId, project, screen, name, state, comments, at, ...more }) => (
          <li key={id}>
            <a href={place(projectId, 'canvas', screen)}>
              <span className="design-shots">
                <Picture src={more.picture} size={more.size} why={more.error} />
              </span>
              <b title={name}>{name}</b>
              <small title={project}>{project}</small>
              <small>
                {STATES[state]}
                {comments > 0 && ` · ${count(comments, 'comment')}`} · {when(at)}
              </small>
            </a>
          </li>
        ))}
      </ul>
    </section>
  )
}
