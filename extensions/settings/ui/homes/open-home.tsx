import { useState } from 'react'
import { sizeWords } from '#packages/contracts'
import { Btn, bridge, Card, type HomeHere, Press } from '#packages/ui'
import { FieldPress } from '../field-press.tsx'
import { HomePicture } from './home-picture.tsx'
import { RemoveHome } from './home-row.tsx'
import { Passcode } from './passcode.tsx'
import { homeName, pressHomes } from './use-homes.ts'

/** The home of this window: its name, picture and passcode. */
export function OpenHome(props: { home: HomeHere; bytes?: number; onChange(): void }) {
  const { home, bytes, onChange } = props
  const { shown, handle, pic, first } = home
  const [name, setName] = useState(home.name ?? '')
  const [removing, setRemoving] = useState(false)
  const change = async (fields: { name?: string; picture?: string | null }) => {
    await pressHomes((homes) => homes.name(fields))
    onChange()
  }
  async function pickPicture() {
    const options = { title: 'Pick a picture', button: 'Use it', pictures: true, one: true }
    const [picture] = (await bridge.pickFiles?.(options)) ?? []
    if (picture) await change({ picture })
  }
  return (
    <Card
      title={homeName(home)}
      aside={<Press label="Show" kind="quiet sm" onPress={async () => bridge.homes?.show()} />}
    >
      <div className="settings-stack">
        <p className="settings-quiet">
          {[handle && `@${handle}`, shown, bytes !== undefined && sizeWords(bytes)]
            .filter(Boolean)
            .join(' · ')}
        </p>
        <FieldPress
          label="Name"
          value={name}
          onChange={setName}
          placeholder="Home"
          press="Rename"
          on={name.trim() !== '' && name !== home.name}
          onPress={() => change({ name })}
        />
        <div className="settings-presses">
          <HomePicture home={home} size={40} />
          <Press
            label={pic ? 'Another picture' : 'Pick a picture'}
            kind="sm"
            onPress={pickPicture}
          />
          {pic && (
            <Press label="No picture" kind="quiet sm" onPress={() => change({ picture: null })} />
          )}
        </div>
        <Passcode hasOne={home.passcode} onChange={onChange} />
        {!first && (
          <Btn kind="quiet sm" onClick={() => setRemoving(true)}>
            Remove this home
          </Btn>
        )}
      </div>
      {removing && <RemoveHome home={home} onClose={() => setRemoving(false)} />}
    </Card>
  )
}
