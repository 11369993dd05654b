import { present } from '#packages/contracts'
import { type RoleDefault, runnerWords, upperFirst } from '#packages/models'
import { models } from '../bound.ts'
import type { DefaultsView, WorkRow } from '../types.ts'
import { choicesOf } from './choices.ts'
import { shippedOf, shippedWords } from './shipped.ts'
import { workerOf } from './shown-worker.ts'
import { workHere } from './work-here.ts'

/** Who does each kind of work, and who could. Looks at the helpers first. */
export async function defaultsView(): Promise<DefaultsView> {
  await models().core.who.refresh()
  return { rows: workHere().flatMap((row) => rowOf(row) ?? []) }
}

/** Undefined for a kind of work that there isn’t. */
export function rowOf({ app, role, label, set, house, worker }: RoleDefault): WorkRow | undefined {
  const { who } = models().core
  const row = who.roleOf(app, role)
  if (!row) return undefined
  const shipped = shippedOf(row)
  const current = 'refused' in worker ? undefined : worker
  const yours = who.yours(app, role).map(({ name, mark, runner = '', classifies = [] }) => ({
    name,
    mark: typeof mark === 'string' ? mark : '',
    runner,
    classifies,
  }))
  return present({
    app,
    role,
    label,
    who: current ? workerOf(row, current) : null,
    runner: current && row.agents?.length ? runnerWords(current) : undefined,
    refused: 'refused' in worker ? present({ line: worker.refused, fix: worker.fix }) : undefined,
    yours: set !== null,
    house,
    kept: yours.length > 0 ? yours : undefined,
    fellBack: current?.fellBack && upperFirst(current.fellBack),
    shipped: shippedWords(row),
    choices: choicesOf(row, {
      own: set ? current : undefined,
      shipped: 'refused' in shipped ? undefined : shipped,
    }),
  })
}
