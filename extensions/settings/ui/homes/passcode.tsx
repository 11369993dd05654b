import { useState } from 'react'
import { Press, say } from '#packages/ui'
import { FieldPress } from '../field-press.tsx'
import { pressHomes } from './use-homes.ts'

/** What the open home asks for before it shows anything. */
export function Passcode({ hasOne, onChange }: { hasOne: boolean; onChange(): void }) {
  const [code, setCode] = useState('')
  const set = async (passcode: string | null) => {
    await pressHomes((homes) => homes.passcode(passcode))
    say({ line: passcode ? 'It opens with the passcode from now on.' : 'It opens without one.' })
    setCode('')
    onChange()
  }
  return (
    <>
      <FieldPress
        label={hasOne ? 'Another passcode' : 'Passcode'}
        secret
        value={code}
        onChange={setCode}
        press={hasOne ? 'Change it' : 'Set it'}
        on={code !== ''}
        onPress={() => set(code)}
      >
        {hasOne && <Press label="Open without" kind="quiet" onPress={() => set(null)} />}
      </FieldPress>
      <p className="settings-quiet">Nothing brings a forgotten passcode back.</p>
    </>
  )
}
