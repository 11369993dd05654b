import { type DragEvent, useId } from 'react'
import { Field } from '#packages/ui'

/** A small text file that is dropped, picked, or pasted as it reads. */
export function FileField(props: {
  label: string
  /** What the file is called. */
  hint?: string
  value: string
  onChange(value: string): void
}) {
  const { label, hint, value, onChange } = props
  const id = useId()
  const take = (file?: File) => void file?.text().then(onChange)

  function drop(event: DragEvent) {
    if (event.dataTransfer.files.length === 0) return
    event.preventDefault()
    take(event.dataTransfer.files[0])
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a file can also be picked, or pasted
    <div className="settings-file" onDragOver={(event) => event.preventDefault()} onDrop={drop}>
      <Field
        label={label}
        value={value}
        onChange={onChange}
        placeholder={`Drop ${hint ?? 'the file'} here, or paste what is in it`}
        long
      />
      <label className="k-btn sm" htmlFor={id}>
        Pick the file
      </label>
      <input
        id={id}
        type="file"
        accept=".json,application/json"
        onChange={({ target }) => take(target.files?.[0])}
      />
    </div>
  )
}
