import { useState } from 'react'
import { Btn, Failed, Field, say, usePress } from '#packages/ui'
import { pressSettings } from '../press-settings.ts'

/** Connects a server of the person’s own, or changes where it answers. */
export function AddressForm(props: {
  /** An example. */
  looks?: string
  /** The connection that is changed, and its address now. */
  changes?: { id: string; address: string }
  /** It is the main press of the screen. */
  main?: boolean
  onConnected?(): void
}) {
  const { looks, changes, main, onConnected } = props
  const [address, setAddress] = useState(changes?.address ?? '')
  const [name, setName] = useState('')
  const [key, setKey] = useState('')
  const { press, busy, problem } = usePress()
  const ready = address.trim() !== '' && !busy

  async function connect() {
    const route = changes ? `providers/${changes.id}/change` : 'providers/address/connect'
    const { accounts } = await pressSettings(route, { address, name, key })
    // The newest comes last.
    const added = accounts?.providers.findLast((provider) => provider.provider === 'address')
    if (added && !changes) {
      // Left there, they would connect the same server again.
      for (const clear of [setAddress, setName, setKey]) clear('')
      await pressSettings(`providers/${added.id}/models`)
      const but = added.listed === 0 ? ', but it has no models yet' : ''
      say({ line: `${added.name} is connected${but}.` })
    }
    onConnected?.()
  }
  const enter = () => ready && press(connect)

  return (
    <>
      <div className="settings-address">
        <Field
          label="Address"
          value={address}
          onChange={setAddress}
          onEnter={enter}
          placeholder={looks}
        />
        {!changes && (
          <Field
            label="Name"
            value={name}
            onChange={setName}
            onEnter={enter}
            placeholder="My server"
          />
        )}
        <Field
          label={changes ? 'New key' : 'Its key'}
          value={key}
          onChange={setKey}
          onEnter={enter}
          placeholder="If it asks for one"
          secret
        />
        <Btn kind={main ? 'go' : undefined} on={ready} onClick={enter}>
          {changes ? 'Change' : 'Connect'}
        </Btn>
      </div>
      <Failed problem={problem} />
    </>
  )
}
