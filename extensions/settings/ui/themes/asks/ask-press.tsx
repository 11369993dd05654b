import { Press, request } from '#packages/ui'
import { pathOf, useThemePanel } from '../views.ts'

/** Opens and closes the column in which a theme is changed by asking. */
export function AskPress({ id }: { id: string }) {
  const { view, show } = useThemePanel(id)
  if (!view) return null
  const { open } = view.talk
  return (
    <Press
      label={open ? 'Done asking' : 'Change it by asking'}
      kind="quiet sm"
      onPress={async () => show(await request('PUT', pathOf(id, 'helper'), { open: !open }))}
    />
  )
}
