import { usePress } from '#packages/ui'
import type { CatalogueRow } from '../../../engine/types.ts'
import { pressSettings } from '../press-settings.ts'
import { KeyForm } from './key-form.tsx'
import { RouterKey } from './router-key.tsx'

/** Connects a company with a key, or gives it a new one. */
export function CompanyKey(props: {
  company: Pick<CatalogueRow, 'id' | 'name' | 'connect'>
  /** It is the main press of the screen. */
  main?: boolean
  onConnected?(): void
}) {
  const { company, main, onConnected } = props
  const { id, name, connect } = company
  const { press, busy, problem } = usePress()
  if (id === 'openrouter') {
    return <RouterKey looks={connect.looks} main={main} onConnected={onConnected} />
  }
  async function tryKey(key: string) {
    await pressSettings(`providers/${id}/connect`, { key })
    onConnected?.()
  }
  return (
    <KeyForm
      name={name}
      looks={connect.looks}
      main={main}
      busy={busy}
      problem={problem}
      onConnect={(key) => press(() => tryKey(key))}
    />
  )
}
