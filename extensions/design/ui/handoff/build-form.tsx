import { useState } from 'react'
import { Btn, Field, go, Label, Press, request, Select, Toggle } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import { pathOf } from '../views.ts'
import { BriefDialog } from './brief-dialog.tsx'
import type { BuildSheet } from './views.ts'

interface HandedOn {
  said: string
  open?: string
  /** It looks for a place first, which is told above the form. */
  look?: string
}

/** What of a design is built, where, by whom, and with which words. */
export function BuildForm({ design, sheet }: { design: DesignDetail; sheet: BuildSheet }) {
  const { targets, screens, projects, helpers, install, about, last, code } = sheet
  const [off, setOff] = useState<string[]>([])
  const [on, setOn] = useState(targets[0]?.id ?? '')
  const [into, setInto] = useState(sheet.in)
  const [helper, setHelper] = useState(sheet.helper ?? '')
  const [words, setWords] = useState('')
  const [isReading, setReading] = useState(false)
  const [sent, setSent] = useState<HandedOn>()
  const picked = screens.filter(({ id }) => !off.includes(id)).map(({ id }) => id)
  const by = helpers.find(({ id }) => id === helper)
  const isReady = by?.ready === true
  const pick = {
    targets: on ? [on] : [],
    screens: off.length > 0 ? picked : [],
    in: into,
    words,
  }

  const facts = [
    last && `It was last built in ${last}.`,
    about && `It is about ${about}.`,
    install && 'Its packages are fetched first.',
  ]
    .filter(Boolean)
    .join(' ')

  async function hand(route: string, body: object) {
    const path = pathOf(design.id, route)
    return request<HandedOn>('POST', path, body)
  }
  async function openInCode() {
    const answer = await hand('code', {})
    if (answer.open) go(answer.open)
    else setSent(answer)
  }

  return (
    <div className="design-form">
      <Select
        label="For"
        value={on}
        options={[
          ...targets.map(({ id, name, native }) => ({
            value: id as string,
            label: native ? `${name}, native` : name,
          })),
          { value: '', label: 'All of them' },
        ]}
        onChange={setOn}
      />
      <section>
        <Label aside={`${picked.length} of ${screens.length}`}>Screens</Label>
        <div className="design-toggles">
          {screens.map(({ id, name }) => (
            <Toggle
              key={id}
              label={name}
              on={!off.includes(id)}
              onChange={(isOn) => setOff(isOn ? off.filter((one) => one !== id) : [...off, id])}
            />
          ))}
        </div>
      </section>
      <Select
        label="Where"
        value={into}
        options={[
          { value: 'here', label: 'In the design itself' },
          { value: 'ask', label: 'Code looks for the right place' },
          ...projects.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={setInto}
      />
      <Select
        label="By"
        value={helper}
        options={
          helpers.length > 0
            ? helpers.map(({ id, name, ready }) => ({
                value: id,
                label: ready ? name : `${name}, not ready yet`,
              }))
            : [{ value: '', label: 'No helper yet' }]
        }
        onChange={setHelper}
      />
      <Field label="What else to know" value={words} onChange={setWords} long />
      {facts && <p className="design-quiet">{facts}</p>}
      <div className="design-presses">
        <Press
          kind="go"
          label="Build it"
          on={picked.length > 0 && isReady}
          onPress={async () => setSent(await hand('build', { ...pick, helper }))}
        />
        {!isReady && <Btn onClick={() => go('#/code')}>Get {by?.name ?? 'a helper'} ready</Btn>}
        <Btn kind="quiet" onClick={() => setReading(true)}>
          Read what Code is told
        </Btn>
        <Press
          kind="quiet"
          label={code ? `Open ${code.name} in Code` : 'Open it in Code'}
          onPress={openInCode}
        />
      </div>
      {sent && !sent.look && (
        <div className="design-standing" role="status">
          <div>
            <b>{sent.said}</b>
          </div>
          {sent.open && (
            <Btn kind="sm" onClick={() => go(sent.open ?? '')}>
              See it in Code
            </Btn>
          )}
        </div>
      )}
      {isReading && (
        <BriefDialog design={design.id} pick={pick} onClose={() => setReading(false)} />
      )}
    </div>
  )
}
