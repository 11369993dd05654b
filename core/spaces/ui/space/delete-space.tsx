import { useState } from 'react'
import { Btn, Dialog, Failed, request, routeOf, say, Toggle, usePress } from '#packages/ui'
import type { Removed, SpacePage, SpaceView } from '../../engine/types.ts'
import { pathOf } from '../views.ts'
import { contentWords } from './content-words.ts'

/** Says what goes and what stays. Without what it holds, a space can come back. */
export function DeleteSpace(props: { page: SpacePage; go(route: string): void; onClose(): void }) {
  const { page, go, onClose } = props
  const { id, name } = page.space
  const [alsoContent, setAlso] = useState(false)
  const { press, busy, problem } = usePress()
  const words = contentWords(page.claims)

  async function remove() {
    const { undo } = await request<Removed & { undo: boolean }>('DELETE', pathOf(id), {
      alsoContent,
    })
    onClose()
    go('')
    say({ line: `Deleted “${name}”.`, undo: undo ? bringBack : undefined })
  }
  async function bringBack() {
    const space = await request<SpaceView>('POST', '/spaces/restore', { id })
    go(routeOf(space.id))
  }
  return (
    <Dialog
      title={`Delete “${name}”?`}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Don’t
          </Btn>
          <Btn kind="go" on={!busy} onClick={() => press(remove)}>
            {alsoContent ? 'Delete both' : 'Delete space'}
          </Btn>
        </>
      }
    >
      <div className="spaces-delete">
        <p>
          Its sources, its card and its automations go with it. What it holds of other workspaces
          stays there.
        </p>
        {words && (
          <Toggle
            label="Delete what only this space has, too"
            line={words}
            on={alsoContent}
            onChange={setAlso}
          />
        )}
        {alsoContent && <p>This can’t be undone.</p>}
        <Failed problem={problem} />
      </div>
    </Dialog>
  )
}
