import { useState } from 'react'
import type { EngineEvent } from '#packages/contracts'
import { Btn, Field, go, Press, Pulse, request, useRead } from '#packages/ui'
import type { BuildView } from '../../engine/build/build-now.ts'
import { pathOf } from '../views.ts'

const STATES = {
  looking: 'Code looks where to build it',
  building: 'Code builds it',
  failed: 'Building it failed',
  stopped: 'Building it was stopped',
}

/** How the building stands; its session can be told more and stopped from here. */
export function BuildNow(props: { id: string; hears(event: EngineEvent): boolean }) {
  const { id, hears } = props
  const { view, show } = useRead<BuildView | null>(pathOf(id, 'build', 'now'), hears)
  const [text, setText] = useState('')
  if (!view) return
  const { state, where, name, line, open } = view
  const isOn = state === 'looking' || state === 'building'
  const post = async (route: string, body?: object) =>
    show(await request<BuildView | null>('POST', pathOf(id, 'build', route), body))
  async function tell() {
    await post('say', { text })
    setText('')
  }
  const words = [STATES[state], where && `in ${where}`].filter(Boolean).join(' ')
  return (
    <section className="design-building">
      <div className={state === 'failed' ? 'design-standing bad' : 'design-standing'}>
        <div>
          {isOn ? <Pulse>{words}</Pulse> : <b>{words}</b>}
          {(name ?? line) && <small>{[name, line].filter(Boolean).join(' · ')}</small>}
        </div>
        {open && (
          <Btn kind="sm" onClick={() => go(open)}>
            See it in Code
          </Btn>
        )}
        {isOn && <Press kind="sm" label="Stop" onPress={() => post('stop')} />}
      </div>
      {isOn && (
        <div className="design-make">
          <Field label="Tell it more" value={text} onChange={setText} long />
          <Press kind="sm" label="Send" on={text.trim() !== ''} onPress={tell} />
        </div>
      )}
    </section>
  )
}
