import { type ReactNode, useState } from 'react'
import type { Problem } from '#packages/contracts'
import { Btn, Failed, Field, Pulse } from '#packages/ui'

/** A field for a company’s key, and the press that tries it. */
export function KeyForm(props: {
  name: string
  /** How its keys begin. */
  looks?: string
  /** It is the main press of the screen. */
  main?: boolean
  busy: boolean
  problem?: Problem
  /** Another way in, beside the press. */
  instead?: ReactNode
  onConnect(key: string): void
}) {
  const { name, looks, main, busy, problem, instead, onConnect } = props
  const [key, setKey] = useState('')
  const ready = key.trim() !== '' && !busy
  const connect = () => ready && onConnect(key.trim())
  return (
    <>
      <div className="settings-key">
        <Field
          label={`${name} key`}
          value={key}
          onChange={setKey}
          onEnter={connect}
          placeholder={looks ?? 'Paste it here'}
          secret
        />
        <Btn kind={main ? 'go' : undefined} on={ready} onClick={connect}>
          Connect
        </Btn>
        {instead}
      </div>
      {busy ? <Pulse>Trying the key</Pulse> : <Failed problem={problem} />}
    </>
  )
}
