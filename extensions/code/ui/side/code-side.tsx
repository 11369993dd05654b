import { useMemo, useState } from 'react'
import { DiffCounts } from '#packages/parts/src/diff/index.ts'
import { Dialog, Label, List, type OwnScreenProps, Row } from '#packages/ui'
import { openAt } from '../places.ts'
import { StepRow } from '../session/step-row.tsx'
import { useSession } from '../session/use-session.ts'
import { changedFiles } from './changed-files.ts'

/** The files that the open session changed; pressed, what changed in one. */
export function CodeSide({ route }: OwnScreenProps) {
  const { project, session } = openAt(route)
  const { view } = useSession(project, session)
  const [open, setOpen] = useState<string>()
  const files = useMemo(() => changedFiles(view?.items ?? []), [view?.items])
  // Before all of it is here, the numbers would be wrong.
  if (!view || view.start > 0 || files.length === 0) return null
  const file = files.find(({ path }) => path === open)
  return (
    <div className="code-files">
      <Label aside={files.length}>Changed files</Label>
      <List label="Changed files">
        {files.map(({ path, added, removed }) => (
          <Row
            key={path}
            title={path.split('/').at(-1) ?? path}
            line={path.includes('/') ? path.slice(0, path.lastIndexOf('/')) : undefined}
            note={<DiffCounts added={added} removed={removed} />}
            onClick={() => setOpen(path)}
          />
        ))}
      </List>
      {file && (
        <Dialog wide title={file.path} onClose={() => setOpen(undefined)}>
          <div className="code-steps">
            {file.steps.map((step) => (
              <StepRow
                key={step.id}
                step={{ ...step, diff: step.diff?.filter(({ path }) => path === file.path) }}
                place={{ session: view.id, project: view.project }}
              />
            ))}
          </div>
        </Dialog>
      )}
    </div>
  )
}
