import { useState } from 'react'
import { sizeWords } from '#packages/parts/src/chat/size-words.ts'
import { Btn, bridge, Card, Field, Press, request } from '#packages/ui'
import type { GeneralPage } from '../../engine/types.ts'
import { changeGeneral } from './change-general.ts'

/** Where the work is saved, and where it is from the next start. */
export function WorkPlace(props: { work: GeneralPage['work']; onChange(page: GeneralPage): void }) {
  const { work, onChange } = props
  const { shown, bytes, own, next, missing } = work
  const [changing, setChanging] = useState(false)
  const saveIn = async (place: string | null) => {
    onChange(await changeGeneral({ work: place }))
    setChanging(false)
  }
  return (
    <Card
      title="Your work"
      aside={
        <Press
          label="Show"
          kind="quiet sm"
          onPress={() => request('POST', '/settings/show/work')}
        />
      }
    >
      <div className="settings-stack">
        <p>
          Saved in <b>{shown}</b>, {sizeWords(bytes)}.
        </p>
        {missing && <p>{missing}</p>}
        {next && (
          <p>
            From the next start it is saved in <b>{next.shown}</b>. Nothing is moved.
          </p>
        )}
        {changing ? (
          <PlaceForm onSave={saveIn} onClose={() => setChanging(false)} />
        ) : (
          <div className="settings-presses">
            <Btn kind="sm" onClick={() => setChanging(true)}>
              Choose another place
            </Btn>
            {next && <Press label="Stay here" kind="quiet sm" onPress={() => saveIn(work.path)} />}
            {(next ? next.own : own) && (
              <Press
                label="Back to The Tessary’s own place"
                kind="quiet sm"
                onPress={() => saveIn(null)}
              />
            )}
          </div>
        )}
      </div>
    </Card>
  )
}

function PlaceForm(props: { onSave(place: string): Promise<unknown>; onClose(): void }) {
  const { onSave, onClose } = props
  const [place, setPlace] = useState('')
  const { pickFolder } = bridge
  async function pick() {
    const picked = await pickFolder?.({ title: 'Where should your work be saved?' })
    if (picked) setPlace(picked)
  }
  return (
    <>
      <div className="settings-key">
        <Field
          label="Save my work in"
          value={place}
          onChange={setPlace}
          placeholder="~/Documents/The Tessary"
        />
        {pickFolder && <Btn onClick={() => void pick()}>Pick…</Btn>}
      </div>
      <div className="settings-presses">
        <Press label="Save it there" on={place.trim() !== ''} onPress={() => onSave(place)} />
        <Btn kind="quiet" onClick={onClose}>
          Cancel
        </Btn>
      </div>
    </>
  )
}
