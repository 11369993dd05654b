import { Btn, bridge, Field } from '#packages/ui'

/** A place or file on this computer: typed, and in the desktop app picked too. */
export function PathField(props: {
  label: string
  value: string
  onChange(value: string): void
  /** A file, not a place: what one is called, such as "my file.json". */
  file?: string
  line?: string
}) {
  const { label, value, onChange, file, line } = props
  const { pickFolder, pickFiles } = bridge
  const canPick = file ? pickFiles : pickFolder

  async function pick() {
    const path = file
      ? (await pickFiles?.({ title: label, files: true, one: true }))?.[0]
      : await pickFolder?.({ title: label, button: 'Pick' })
    if (path) onChange(path)
  }
  return (
    <div className="tessary-open tessary-dev-path">
      <Field
        label={label}
        value={value}
        placeholder={file ? `/media/stick/${file}` : '/media/stick'}
        line={line}
        onChange={onChange}
      />
      {canPick && <Btn onClick={() => void pick()}>Pick…</Btn>}
    </div>
  )
}
