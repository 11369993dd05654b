import { hasScreen, Logo } from '#packages/ui'
import type { HomeView } from './home-view.ts'

/** The accounts, files and workspaces that a chat can use. */
export function CanUse({ all }: { all: HomeView['canUse'] }) {
  return (
    <ul className="chat-can-use" aria-label="What Chat can use">
      {all.map(({ id, name, ...one }) => (
        <li key={id}>
          <Logo id={id} size={14} />
          {'workspace' in one && hasScreen(id) ? <a href={`#/${id}`}>{name}</a> : name}
        </li>
      ))}
    </ul>
  )
}
