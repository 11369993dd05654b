import { Btn, bridge, Field } from '#packages/ui'

/** A place or a picture on this computer: typed, and in the desktop app picked too. */
export function PathField(props: {
  label: string
  value: string
  onChange(value: string): void
  picture?: boolean
}) {
  const { label, value, onChange, picture = false } = props
  const { pickFolder, pickFiles } = bridge
  const canPick = picture ? pickFiles : pickFolder

  async function pick() {
    const path = picture
      ? (await pickFiles?.({ title: label, pictures: true, one: true }))?.[0]
      : await pickFolder?.({ title: label, button: 'Pick', at: value || undefined })
    if (path) onChange(path)
  }
  return (
    <div className="design-path">
      <Field label={label} value={value} onChange={onChange} />
      {canPick && <Btn onClick={() => void pick()}>Pick…</Btn>}
    </div>
  )
}
