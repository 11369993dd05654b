import { useState } from 'react'
import { Btn, Dialog, Failed, Field, request, usePress } from '#packages/ui'
import type { ProjectView } from '../../engine/types.ts'
import { projectPath } from '../composer/use-picks.ts'

export function RenameProject({ project, onClose }: { project: ProjectView; onClose(): void }) {
  const [name, setName] = useState(project.name)
  const { press, busy, problem } = usePress()

  async function rename() {
    if (name !== project.name) await request('PUT', projectPath(project.id), { name })
    onClose()
  }
  const confirm = () => name.trim() && press(rename)
  return (
    <Dialog
      title="Rename this project"
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Cancel
          </Btn>
          <Btn kind="go" on={!busy && name.trim() !== ''} onClick={confirm}>
            Rename
          </Btn>
        </>
      }
    >
      <Field label="Name" value={name} onChange={setName} onEnter={confirm} />
      <Failed problem={problem} />
    </Dialog>
  )
}
