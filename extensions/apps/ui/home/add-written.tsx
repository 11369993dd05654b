import { useState } from 'react'
import { Btn, Dialog, Failed, go, PathField, request, usePress } from '#packages/ui'
import type { MineView } from '../../engine/types/mine.ts'
import { placeOf } from '../places.ts'
import { lookAgain, useMine } from '../views.ts'

/** Adds the place in which the person writes an extension. */
export function AddWritten({ onClose }: { onClose(): void }) {
  const mine = useMine()
  const [path, setPath] = useState('')
  const { press, busy, problem } = usePress()
  const isThere = path.trim() !== ''

  async function add() {
    const { id } = await request<MineView>('POST', '/apps/mine/add', { path: path.trim() })
    await lookAgain(mine)
    onClose()
    go(placeOf(id))
  }
  const confirm = () => isThere && press(add)
  return (
    <Dialog
      title="Add an extension that you write"
      onClose={onClose}
      foot={
        <Btn kind="go" on={isThere && !busy} onClick={confirm}>
          Add it
        </Btn>
      }
    >
      <p className="apps-quiet">
        What stands there runs at once, and again after each save. It may use the internet and all
        your files.
      </p>
      <PathField
        label="The place that you write it in"
        value={path}
        onChange={setPath}
        onEnter={confirm}
      />
      <Failed problem={problem} />
    </Dialog>
  )
}
