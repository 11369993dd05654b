import { useState } from 'react'
import { Btn, Press, say } from '#packages/ui'
import type { CatalogueRow, ProviderRow } from '../../../engine/types.ts'
import { pressSettings } from '../press-settings.ts'
import { AddressForm } from './address-form.tsx'
import { CompanyKey } from './company-key.tsx'
import { ConnectionFacts } from './connection-facts.tsx'
import { RemoveConnection } from './remove-connection.tsx'

const CHANGES = { key: 'Give it a new key', address: 'Change its address', mac: '', plan: '' }

/** A connection as it stands, and what the person does with it. */
export function Connection(props: {
  connection: ProviderRow
  company: CatalogueRow
  onLeave(): void
}) {
  const { connection, company, onLeave } = props
  const { id, kind, state, address = '' } = connection
  const [changes, setChanges] = useState(state === 'failed')
  const [leaves, setLeaves] = useState(false)
  const label = CHANGES[kind]

  async function lookAgain() {
    const answer = await pressSettings(`providers/${encodeURIComponent(id)}/refresh`)
    if ('line' in answer) say({ line: answer.line })
  }
  const close = () => setChanges(false)
  return (
    <>
      <section className="k-card">
        <ConnectionFacts connection={connection} />
      </section>
      <div className="settings-presses">
        {label && !changes && <Btn onClick={() => setChanges(true)}>{label}</Btn>}
        <Press label="Ask it again" onPress={lookAgain} />
        <Btn kind="quiet" onClick={() => setLeaves(true)}>
          {label ? 'Remove' : 'Turn off'}
        </Btn>
      </div>
      {changes && label && (
        <section className="k-card settings-company">
          {kind === 'key' ? (
            <CompanyKey company={company} main onConnected={close} />
          ) : (
            <AddressForm changes={{ id, address }} onConnected={close} />
          )}
        </section>
      )}
      {leaves && <RemoveConnection id={id} onClose={() => setLeaves(false)} onRemoved={onLeave} />}
    </>
  )
}
