import { bridge } from '../shell/bridge.ts'
import { Btn } from './btn.tsx'
import { Field } from './field.tsx'

/** A place or a file on this computer: typed, and in the desktop app picked too. */
export function PathField(props: {
  label: string
  value: string
  onChange(value: string): void
  /** What it is the path of. */
  to?: 'place' | 'file' | 'picture'
  /** Return was pressed. */
  onEnter?(): void
  placeholder?: string
  /** What to know of it, under it. */
  line?: string
}) {
  const { to = 'place', ...field } = props
  const { label, value, onChange } = field
  const { pickFolder, pickFiles } = bridge
  const canPick = to === 'place' ? pickFolder : pickFiles

  async function pick() {
    const kinds = to === 'picture' ? { pictures: true } : { files: true }
    const path =
      to === 'place'
        ? await pickFolder?.({ title: label, button: 'Pick', at: value || undefined })
        : (await pickFiles?.({ title: label, one: true, ...kinds }))?.[0]
    if (path) onChange(path)
  }
  return (
    <div className="k-path">
      <Field {...field} />
      {canPick && <Btn onClick={() => void pick()}>Pick…</Btn>}
    </div>
  )
}
