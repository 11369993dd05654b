import { missing, type Task } from '#packages/contracts'
import { recordsOf } from '../automations/records.ts'
import { find, row } from '../records/spaces.ts'

/** The thread of an automation, or of one that is being set up, as `places.ts` writes it. */
const AT = /^#\/spaces\/([^/]+)\/(automation|setup)\/([^/]+)/

export interface WorkedOn {
  space: string
  /** The automation’s name. */
  name: string
}

/** The automation that a task works on, else the one that is named; throws a 404. */
export function workedOn(
  task: Task | undefined,
  named: { space?: string; automation?: string },
): WorkedOn {
  const ofItsTask = task?.app === 'spaces' ? workedOnAt(task) : undefined
  const { space, name } = ofItsTask ?? {
    space: named.space ? find(named.space)?.id : undefined,
    name: named.automation,
  }
  if (!space || !name) throw missing('Spaces has no automation work like that.')
  return { space, name }
}

function workedOnAt({ open = '' }: Task): Partial<WorkedOn> | undefined {
  const [, id = '', kind, last = ''] = AT.exec(open) ?? []
  if (!kind) return undefined
  const space = row(id)?.id
  const mark = decodeURIComponent(last)
  if (kind === 'automation') return { space, name: mark }
  const setUp = space ? recordsOf(space).find(({ session }) => session === mark) : undefined
  return { space, name: setUp?.name }
}
