import type { Thing } from '#packages/contracts'
import type { StudioTables } from '../../types/state.ts'
import { kindOfOutput } from '../rules/kind-words.ts'
import type { MakingOutput, MakingProject, MakingRequest } from '../types/records.ts'

/** What a result is called wherever it goes: "Chairs 3.1". */
export function resultTitle(
  project: Pick<MakingProject, 'name'> | undefined,
  request: Pick<MakingRequest, 'seq'>,
  output: Pick<MakingOutput, 'idx'>,
): string {
  return `${project?.name ?? 'Studio'} ${request.seq}.${output.idx}`
}

/** A result that isn’t kept in the Library, as other apps find it. */
export function outputThing(
  project: MakingProject | undefined,
  request: MakingRequest,
  output: MakingOutput,
): Thing {
  return {
    id: `studio:${output.id}`,
    app: 'studio',
    kind: kindOfOutput(output.kind),
    title: resultTitle(project, request, output),
    open: `#/studio/make/${request.project}`,
    at: output.at,
    ...(project?.from ? { from: { app: 'studio', label: `Made for ${project.from}` } } : {}),
    spaces: [],
  }
}

/** All of them. Called while the engine starts, so it reads the tables that it is handed. */
export function outputThings({
  projects,
  requests,
  outputs,
}: Pick<StudioTables, 'projects' | 'requests' | 'outputs'>): Thing[] {
  const unkept = outputs.all('kept is null')
  if (unkept.length === 0) return []
  const projectById = new Map(projects.all().map((project) => [project.id, project]))
  const done = new Map(requests.all("status = 'done'").map((request) => [request.id, request]))
  return unkept.flatMap((output) => {
    const request = done.get(output.request)
    return request ? [outputThing(projectById.get(request.project), request, output)] : []
  })
}
