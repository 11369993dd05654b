import type { ComposerPicks } from '#packages/models'
import { Composer } from '#packages/parts/src/chat/index.ts'
import { request, useRead } from '#packages/ui'
import type { AutomationView, WorkingTask } from '../../engine/types.ts'
import { pathOf } from '../views.ts'
import { pressAutomation } from './press-automation.ts'

/** Where the agent is told what to change, and who it is. */
export function ChangeIt(props: {
  space: string
  automation: AutomationView
  working: WorkingTask | null
  onSent(): void
}) {
  const { space, automation, working, onSent } = props
  const { name, title } = automation
  const path = pathOf(space, 'automations', name, 'picks')
  const { view: picks, show } = useRead<ComposerPicks>(path, ({ kind }) => kind === 'setup')

  async function send(want: string, _: unknown, files: string[]) {
    await pressAutomation(space, name, 'change', { want, files })
    onSent()
  }
  return (
    <Composer
      label={`Change “${title}”`}
      placeholder="What should it do otherwise?"
      keep={`spaces ${space} ${name}`}
      models={picks ? { ...picks.models, pick: picks.pick ?? picks.models.pick } : false}
      onPick={async (by) => show(await request('PUT', path, { by }))}
      files
      onSend={send}
      onStop={working ? () => request('POST', `/tasks/${working.id}/stop`) : undefined}
    />
  )
}
