import { type By, type FunctionResult, present } from '#packages/contracts'
import { TARGET } from '#packages/parts/src/design/devices.ts'
import { hooks } from '../store/hooks.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import { type Call, dataOf, textFrom } from './call-code.ts'
import { chosen } from './choice.ts'
import { rememberIn } from './last-place.ts'
import { addHere, ownProject, type WorkPlace } from './places.ts'
import { notStarted, startSession, writeUp } from './send-to-code.ts'

/**
 * Has Code build a design in the place that the pick names, the design’s own folder when it names
 * none. `lead` goes before the brief: what was agreed on after a look.
 */
export async function buildThis(
  project: DesignProject,
  pick: BuildPick,
  by: By | undefined,
  call: Call,
  { lead }: { lead?: string } = {},
): Promise<FunctionResult> {
  const own = pick.in && pick.in !== 'here' ? pick.in : undefined
  const place: WorkPlace = own
    ? await ownProject(project, own, call)
    : (await addHere(project, call)).code
  const { brief, pictures, files } = await writeUp(project, pick)
  const request = lead ? `${lead}\n\n${brief}` : brief
  const card = await startSession(call, place, present({ request, files, by }))
  const lastIn = own ? place.project : 'here'
  rememberIn(project, lastIn)
  if (card.state === 'failed') return notStarted(card)

  const open = card.open ?? '#/code'
  const what = lead ? `Build it in ${own ? place.name : 'the design'}` : 'Build this'
  const targets = chosen(project, pick).targets.map((target) => TARGET[target].name)
  hooks.threadLine(project, `Sent to Code: ${what} · ${targets.join(', ')} · Open in Code`, open)
  return present<FunctionResult>({
    state: card.state,
    summary: own
      ? `Code is building it in ${place.name}, reading ${project.name}`
      : `Code is building it in ${project.name}`,
    made: card.made,
    task: card.task,
    open,
    data: present({
      code: { project: place.project, name: place.name },
      in: lastIn,
      pictures: pictures.length,
      attached: files.length,
      brief: request,
      session: textFrom(dataOf(card).session),
    }),
  })
}
