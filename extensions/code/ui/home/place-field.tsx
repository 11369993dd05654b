import { Btn, bridge, Field } from '#packages/ui'

/** A place on this computer: typed, and in the desktop app picked too. */
export function PlaceField(props: {
  label: string
  value: string
  onChange(value: string): void
  onEnter?(): void
  line?: string
}) {
  const { label, value, onChange } = props
  const { pickFolder } = bridge

  async function pick() {
    const place = await pickFolder?.({ title: label, button: 'Pick', at: value || undefined })
    if (place) onChange(place)
  }
  return (
    <div className="code-place">
      <Field {...props} placeholder="~/projects/shop" />
      {pickFolder && <Btn onClick={() => void pick()}>Pick…</Btn>}
    </div>
  )
}
