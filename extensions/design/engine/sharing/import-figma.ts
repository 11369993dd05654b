import { type FunctionContext, type FunctionResult, pressed } from '#packages/contracts'
import { beginImport, type ImportInput } from '../figma/begin-import.ts'
import { importFile } from '../figma/import-file.ts'
import { design } from '../store/design.ts'
import { touch } from '../store/projects.ts'
import { thingOfProject } from '../store/things.ts'

/** Brings a Figma file in: within the call for an agent, as a job for a person’s press. */
export async function importFigma(
  input: ImportInput,
  { caller, run }: Pick<FunctionContext, 'caller' | 'run'>,
): Promise<FunctionResult> {
  const project = beginImport(input, run.id)
  const { id, figma } = project
  if (!pressed(caller)) return importFile(id, run.id)

  const { e } = design()
  const { id: job } = e.jobs.add({
    app: 'design',
    kind: 'design.figma',
    payload: { project: id },
    run: run.id,
  })
  touch({ ...project, ...(figma && { figma: { ...figma, job } }) })
  // Not within this call: the import may end before the call has said that a job goes on with it.
  e.after(0, 'design: starting an import', e.jobs.tick)
  return {
    summary: `Bringing in ${figma?.file ?? 'the Figma file'}`,
    made: [thingOfProject(project)],
    job,
    open: `#/design/${id}`,
    data: { project: id },
  }
}
