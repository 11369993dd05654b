import { useState } from 'react'
import {
  ProgramApproval,
  ProgramCode,
  ProgramRevisions,
} from '#packages/parts/src/program/index.ts'
import { Btn, Label, type Reading } from '#packages/ui'
import type { AutomationThread } from '../../engine/types.ts'
import { EditProgram, type ProgramEdits } from './edit-program.tsx'
import { pressAutomation } from './press-automation.ts'

/** The code that runs, what waits for the person’s approval, and what was approved before. */
export function Program(props: {
  view: AutomationThread
  reading: Reading<AutomationThread>
  edits: ProgramEdits
  onEdit(edits: ProgramEdits): void
}) {
  const { view, reading, edits, onEdit } = props
  const { space, automation, files, approvedFiles, revisions, summary } = view
  const [isEditing, setEditing] = useState(false)
  if (!automation) return <p className="spaces-none">Nothing is written yet.</p>
  const { name, problems, uses } = automation
  const press = (action: string, body: object) => pressAutomation(space.id, name, action, body)

  async function approve(shown: { hash?: string }) {
    await press('approve', shown)
    reading.again()
  }
  return (
    <div className="spaces-scroll">
      <div className="spaces-page plain">
        <ProgramApproval
          automation={automation}
          files={files}
          approvedFiles={approvedFiles}
          changed={uses.flatMap(({ path, changed }) => (changed ? path : []))}
          problems={problems}
          approve={approve}
          again={reading.again}
        />
        <section>
          <Label
            aside={
              <Btn kind="quiet sm" onClick={() => setEditing(true)}>
                {Object.keys(edits).length > 0 ? 'Go on editing' : 'Edit by hand'}
              </Btn>
            }
          >
            Code
          </Label>
          <ProgramCode files={files} problems={problems} />
        </section>
        {summary && (
          <details className="spaces-words">
            <summary>What it does, as approved</summary>
            <p>{summary}</p>
          </details>
        )}
        {revisions.length > 0 && (
          <section>
            <Label>Approved before</Label>
            <ProgramRevisions
              revisions={revisions}
              putBack={(revision) => press('put-back', { revision })}
            />
          </section>
        )}
      </div>
      {isEditing && (
        <EditProgram
          view={view}
          edits={edits}
          onEdit={onEdit}
          show={reading.show}
          onClose={() => setEditing(false)}
        />
      )}
    </div>
  )
}
