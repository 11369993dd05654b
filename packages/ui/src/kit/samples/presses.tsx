import { useState } from 'react'
import { TessaryError } from '#packages/contracts'
import { MARKS } from '../../shell/mark.ts'
import { Btn } from '../btn.tsx'
import { Mark } from '../mark.tsx'
import { MarkBtn } from '../mark-btn.tsx'
import { PlaceLink } from '../place-link.tsx'
import { Press } from '../press.tsx'
import { Seg } from '../seg.tsx'
import { Tabs } from '../tabs.tsx'
import { Toggle } from '../toggle.tsx'
import { nothing } from './nothing.ts'

const PROBLEM = new TessaryError('Slack didn’t answer.', { fix: 'Ask again in a minute.' })
const later = () => new Promise((done) => setTimeout(done, 1000))

const KINDS = [undefined, 'go', 'quiet', 'sm', 'go sm', 'quiet sm'] as const

export const PRESSES = {
  Btn: Btns,
  Press: Presses,
  MarkBtn: MarkBtns,
  PlaceLink: PlaceLinks,
  Seg: Segs,
  Tabs: TabRows,
  Toggle: Toggles,
}

function Btns() {
  return (
    <>
      <div className="k-page-line">
        {KINDS.map((kind) => (
          <Btn key={kind ?? ''} kind={kind} onClick={nothing}>
            {kind ?? 'plain'}
          </Btn>
        ))}
      </div>
      <div className="k-page-line">
        {KINDS.map((kind) => (
          <Btn key={kind ?? ''} kind={kind} on={false} onClick={nothing}>
            {kind ?? 'plain'}
          </Btn>
        ))}
      </div>
      <div className="k-page-line">
        <Btn kind="go" onClick={nothing}>
          <Mark mark={MARKS.SEND} /> Send
        </Btn>
        <Btn onClick={nothing}>
          <Mark mark={MARKS.ATTACH} /> Attach
        </Btn>
      </div>
    </>
  )
}

function PlaceLinks() {
  return (
    <p>
      <PlaceLink to="#/chat">Chat</PlaceLink>, <PlaceLink>nowhere</PlaceLink>
    </p>
  )
}

function Presses() {
  return (
    <div className="k-page-line">
      <Press label="Make it" kind="go" note="about $0.04" onPress={later} />
      <Press label="Fail" onPress={() => later().then(() => Promise.reject(PROBLEM))} />
    </div>
  )
}

function MarkBtns() {
  return (
    <div className="k-page-line">
      <MarkBtn mark={MARKS.PENCIL} label="Rename" onClick={nothing} />
      <MarkBtn mark={MARKS.SHELF} label="Your chats" pressed onClick={nothing} />
      <MarkBtn mark={MARKS.TRASH} label="Delete" on={false} onClick={nothing} />
    </div>
  )
}

function Segs() {
  const [look, setLook] = useState('system')
  return (
    <div className="k-page-line">
      <Seg
        label="Look"
        value={look}
        options={[
          { value: 'light', label: 'Light' },
          { value: 'dark', label: 'Dark' },
          { value: 'system', label: 'As this computer' },
        ]}
        onChange={setLook}
      />
    </div>
  )
}

function TabRows() {
  const [shown, setShown] = useState('all')
  return (
    <Tabs
      value={shown}
      tabs={[
        { value: 'all', label: 'All', count: 48 },
        { value: 'yours', label: 'Yours' },
        { value: 'failed', label: 'Failed', count: 2 },
      ]}
      onChange={setShown}
    />
  )
}

function Toggles() {
  const [on, setOn] = useState(true)
  return (
    <>
      <Toggle on={on} onChange={setOn} label="Ask before a message is sent" />
      <Toggle
        on={!on}
        onChange={(off) => setOn(!off)}
        label="Look for updates"
        line="Once a day; nothing is installed before you say so."
      />
      <Toggle on free={false} onChange={nothing} label="Always asked, and can’t be switched off" />
    </>
  )
}
