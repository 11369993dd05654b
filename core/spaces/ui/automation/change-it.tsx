import { Composer } from '#packages/parts/src/chat/index.ts'
import { request, routeOf } from '#packages/ui'
import type { AutomationView, WorkingTask } from '../../engine/types.ts'
import { pathOf } from '../views.ts'
import { pressAutomation } from './press-automation.ts'
import { type Picked, usePicks } from './use-picks.ts'

/** Where the agent is told what to change, and who it is. */
export function ChangeIt(props: {
  space: string
  automation: AutomationView
  working: WorkingTask | null
  onSent(): void
}) {
  const { space, automation, working, onSent } = props
  const { name, title } = automation
  const { models, byOf, keep } = usePicks(pathOf(space, 'automations', name, 'picks'))

  async function send(want: string, picked: Picked, files: string[]) {
    await pressAutomation(space, name, 'change', { want, files, by: byOf(picked) })
    onSent()
  }
  return (
    <Composer
      label={`Change “${title}”`}
      placeholder="What should it do otherwise?"
      keep={`spaces ${space} ${name}`}
      models={models}
      onPick={(by) => void keep(by)}
      files
      onSend={send}
      onStop={working ? () => request('POST', `/tasks/${routeOf(working.id)}/stop`) : undefined}
    />
  )
}
