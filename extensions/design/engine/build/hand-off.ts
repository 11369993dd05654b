import { messageOf, present, TessaryError } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { fullPath } from '../about/paths.ts'
import { design } from '../store/design.ts'
import { patch } from '../store/projects.ts'
import type { BuildState, DesignProject } from '../types/project.ts'
import { buildThis } from './build-this.ts'
import { type Call, callAsDesign, dataOf, textFrom } from './call-code.ts'
import type { SessionNow } from './code-session.ts'
import { buildFolder } from './places.ts'

/** The last line of Code’s message, by which it names the place. */
const BUILD_IN = /^[^\S\n]*build in:(.+)$/i
const MARKS_BEFORE = /^[`“"']+/
const MARKS_AFTER = /[`”"'.]+$/

export const STOPPED = 'Stopped before it built anything.'

/**
 * Has Code build a design whose look has ended with a place. A look that failed or was stopped ends
 * the build; one that ends otherwise may still be answered, so the build goes on looking.
 */
export async function handOff(
  { id }: Pick<DesignProject, 'id'>,
  { state, said = '' }: SessionNow,
): Promise<void> {
  const project = design().projects.get(id)
  const build = project?.build
  if (!project || build?.state !== 'looking') return
  if (state === 'failed' || state === 'stopped') {
    const line = state === 'failed' ? 'Code couldn’t finish looking.' : STOPPED
    patch(id, { build: { ...build, state, line } })
    return
  }
  const lines = said.trim().split('\n')
  const [, named] = BUILD_IN.exec(lines.pop() ?? '') ?? []
  if (state !== 'done' || named === undefined) return

  // Before anything is waited for: others hear of the same end too.
  const building: BuildState = { ...build, state: 'building' }
  patch(id, { build: building }, false)
  const path = named.trim().replace(MARKS_BEFORE, '').replace(MARKS_AFTER, '')
  const plan = lines.join('\n').trim()
  const ended = await started(project, building, { path, plan }).catch(
    (error): BuildState => ({ ...build, state: 'failed', line: messageOf(error) }),
  )
  // It may have been deleted meanwhile, or sent to Code once more.
  const current = design().projects.get(id)?.build
  if (!current || current.look !== build.look) return
  if (current.state === 'building') patch(id, { build: ended })
  // Stopped while Code was already being asked.
  else if (current.state === 'stopped' && ended.session && ended.task) {
    await design().e.tasks.stop(ended.task)
  }
}

/** Starts the building as it was agreed; answers the build as it is then. */
async function started(
  project: DesignProject,
  building: BuildState,
  { path, plan }: { path: string; plan: string },
): Promise<BuildState> {
  const { pick, by } = building
  // Installing and taking the pictures takes minutes, and the person may think better of it.
  const call: Call = async (...asked) => {
    const current = design().projects.get(project.id)
    const goesOn = current?.build?.state === 'building' && current.build.look === building.look
    if (!goesOn || current.deleted) throw new TessaryError(STOPPED, { status: 409 })
    return callAsDesign(...asked)
  }
  const place = await buildFolder(project, path, call)
  const where = place.in === 'here' ? 'the design itself' : shownPath(fullPath(path))
  const lead = `Build it in ${where}, as we agreed${plan ? `:\n${plan}` : '.'}`
  const current = design().projects.get(project.id) ?? project
  const answer = await buildThis(current, { ...pick, in: place.in }, by, call, { lead })
  const hasFailed = answer.state === 'failed'
  return present<BuildState>({
    ...building,
    state: hasFailed ? 'failed' : 'building',
    in: place.in,
    name: place.name,
    session: textFrom(dataOf(answer).session),
    task: answer.task ?? building.task,
    open: answer.open ?? building.open,
    line: hasFailed ? answer.summary : undefined,
  })
}
