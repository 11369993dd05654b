import { useEffect, useState } from 'react'
import { TessaryError } from '#packages/contracts'
import { Btn } from '../kit/btn.tsx'
import { Field } from '../kit/field.tsx'
import { usePress } from '../kit/use-press.ts'
import { bridge } from '../shell/bridge.ts'

/** Whether this window’s home waits for its passcode. Only the desktop shell locks one. */
export function useLock() {
  const [lock, setLock] = useState<'unknown' | 'locked' | 'open'>(bridge.homes ? 'unknown' : 'open')
  useEffect(() => {
    const learn = async () => (await bridge.homes?.list())?.locked
    learn().then(
      (locked) => setLock(locked ? 'locked' : 'open'),
      () => setLock('open'),
    )
  }, [])
  return { lock, open: () => setLock('open') }
}

/** A locked home: nothing of it is shown before its passcode is right. */
export function Unlock({ onOpen }: { onOpen(): void }) {
  const [code, setCode] = useState('')
  const { press, busy, problem } = usePress()
  async function unlock() {
    const done = await bridge.homes?.unlock(code)
    if (done && !done.ok) throw new TessaryError(done.error)
    onOpen()
  }
  return (
    <main className="w-entrance">
      <h1>The Tessary</h1>
      <p>This home is locked.</p>
      <div className="w-link">
        <Field
          placeholder="Passcode"
          secret
          value={code}
          onChange={setCode}
          onEnter={() => code && press(unlock)}
          wrong={problem?.line}
        />
        <Btn kind="go" on={!busy && code !== ''} onClick={() => press(unlock)}>
          Open
        </Btn>
      </div>
    </main>
  )
}
