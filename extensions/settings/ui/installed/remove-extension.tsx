import { say } from '#packages/ui'
import { LeaveDialog } from '../accounts/leave-dialog.tsx'

export function RemoveExtension(props: {
  name: string
  folder: string
  onRemove(): Promise<unknown>
  onClose(): void
}) {
  const { name, folder, onRemove, onClose } = props
  async function remove() {
    await onRemove()
    say({ line: `${name} is in the trash.` })
    onClose()
  }
  return (
    <LeaveDialog title={`Remove ${name}?`} press="Remove it" onPress={remove} onClose={onClose}>
      It is switched off, and all of {folder} goes to the trash, with what it keeps there. What it
      made in your work stays.
    </LeaveDialog>
  )
}
