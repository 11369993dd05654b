import { useState } from 'react'
import {
  Btn,
  Dialog,
  Failed,
  Field,
  Label,
  Press,
  source,
  usePress,
  useRead,
  useRested,
} from '#packages/ui'
import type { AssetEntry } from '../../engine/types/system-view.ts'
import type { DesignDetail } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import { pathOf } from '../views.ts'
import { AddFiles } from './add-files.tsx'
import { FromLibrary } from './from-library.tsx'
import type { SystemProps } from './pages.ts'

/** The pictures, videos and drawings that the screens show. */
export function Assets({ design, open }: SystemProps) {
  const { assets } = design.system
  const [asset, setAsset] = useState<AssetEntry>()
  return (
    <section>
      <Label>Assets</Label>
      <ul className="design-drawings">
        {assets.map((one) => (
          <li key={one.file}>
            <div className="design-paper">
              {one.kind === 'video' && !one.poster ? (
                <video src={source(one.url)} muted preload="metadata" />
              ) : (
                <Picture
                  src={one.kind === 'model' ? one.poster : (one.poster ?? one.url)}
                  alt={one.about}
                  why="It can’t be shown"
                />
              )}
            </div>
            <div className="design-about">
              <span title={one.file}>
                <b>{one.name}</b>
                <small>{factsOf(one)}</small>
                <small>{one.used.length > 0 ? `On ${one.used.join(', ')}` : 'On no screen'}</small>
              </span>
            </div>
            <div className="design-presses">
              <Btn kind="quiet sm" onClick={() => setAsset(one)}>
                Describe
              </Btn>
              <Press
                kind="quiet sm"
                label="Take it out"
                onPress={() => open.post(['assets', 'remove'], { file: one.file })}
              />
            </div>
          </li>
        ))}
      </ul>
      {assets.length === 0 && <p className="design-quiet">No pictures yet.</p>}
      <div className="design-presses">
        <AddFiles
          label="Add files"
          accept="image/*,video/*,.svg,.glb"
          onFiles={(files) => open.post(['assets', 'add'], { files })}
        />
        <FromLibrary onItem={(item) => open.post(['assets', 'add'], { item })} />
      </div>
      <MakeAsset design={design} open={open} />
      {asset && <Describe asset={asset} open={open} onClose={() => setAsset(undefined)} />}
    </section>
  )
}

const ORIGINS: Partial<Record<AssetEntry['from'], string>> = {
  library: 'from the Library',
  studio: 'made by Studio',
  threed: 'from 3D',
  brand: 'from its brand',
}

function factsOf({ kind, w, h, secs, bytes, from, about }: AssetEntry): string {
  const size = bytes > 1e6 ? `${(bytes / 1e6).toFixed(1)} MB` : `${Math.ceil(bytes / 1000)} kB`
  const shape = w && h ? `${w} × ${h}` : undefined
  const origin = ORIGINS[from]
  const isTold = origin !== undefined && about.endsWith(origin)
  return [about, kind, shape, secs && `${Math.round(secs)} s`, size, !isTold && origin]
    .filter(Boolean)
    .join(' · ')
}

/** One made from words, at its price. */
function MakeAsset({ design, open }: { design: DesignDetail; open: SystemProps['open'] }) {
  const [words, setWords] = useState('')
  const rested = useRested(words.trim())
  const query = new URLSearchParams({ prompt: rested })
  const { view } = useRead<{ ready: boolean; line: string }>(
    `${pathOf(design.id, 'assets', 'price')}?${query}`,
  )
  if (!view?.ready) return
  async function make() {
    await open.post('change', { scope: { kind: 'asset' }, request: words })
    setWords('')
  }
  return (
    <div className="design-make">
      <Field
        label="Make one"
        value={words}
        onChange={setWords}
        placeholder="What should it show?"
        line={view.line}
      />
      <Press kind="sm" label="Make it" on={words.trim() !== ''} onPress={make} />
    </div>
  )
}

function Describe(props: { asset: AssetEntry; open: SystemProps['open']; onClose(): void }) {
  const { asset, open, onClose } = props
  const [name, setName] = useState(asset.name)
  const [about, setAbout] = useState(asset.about)
  const { press, busy, problem } = usePress()
  async function take() {
    await open.post(['assets', 'describe'], { file: asset.file, name, about })
    onClose()
  }
  return (
    <Dialog
      title={asset.name}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy && name.trim() !== ''} onClick={() => press(take)}>
          Change
        </Btn>
      }
    >
      <Field label="Name" value={name} onChange={setName} />
      <Field
        label="What it shows"
        value={about}
        onChange={setAbout}
        line="Whoever draws the screens, or can’t see it, goes by these words."
        long
      />
      <Failed problem={problem} />
    </Dialog>
  )
}
