import { useState } from 'react'
import { Field, PathField, Press, Select, useRead } from '#packages/ui'
import { Picture } from '../live/picture.tsx'
import type { AboutChoices } from './about-page.tsx'

type Kind = 'photo' | 'folder' | 'project' | 'link' | 'design'

interface YourPicture {
  file: string
  name: string
  where: string
  src?: string
}

/** One more thing for the drawer to look at. */
export function AddReference(props: {
  choices?: AboutChoices
  onAdd(reference: { kind: Kind; ref: string; line?: string }): Promise<unknown>
}) {
  const { choices, onAdd } = props
  const [kind, setKind] = useState<Kind>('link')
  const [ref, setRef] = useState('')
  const [line, setLine] = useState('')
  const list =
    kind === 'project' ? choices?.projects : kind === 'design' ? choices?.designs : undefined
  async function add() {
    await onAdd({ kind, ref: ref.trim(), ...(line.trim() && { line: line.trim() }) })
    setRef('')
    setLine('')
  }
  return (
    <div className="design-make">
      <Select<Kind>
        label="Add"
        value={kind}
        options={[
          { value: 'link', label: 'A link' },
          { value: 'photo', label: 'A picture' },
          { value: 'folder', label: 'A place on this computer' },
          { value: 'project', label: 'A project in Code' },
          { value: 'design', label: 'Another design' },
        ]}
        onChange={(next) => {
          setKind(next)
          setRef('')
        }}
      />
      {list ? (
        <Select
          label="Which"
          value={ref}
          options={[
            { value: '', label: list.length > 0 ? 'Pick one' : 'There is none' },
            ...list.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={setRef}
        />
      ) : kind === 'link' ? (
        <Field label="Its address" value={ref} onChange={setRef} />
      ) : (
        <PathField
          label="Where it is on this computer"
          value={ref}
          onChange={setRef}
          to={kind === 'photo' ? 'picture' : 'place'}
        />
      )}
      {kind === 'photo' && <YourPictures picked={ref} onPick={setRef} />}
      <Field label="What to see in it" value={line} onChange={setLine} />
      <Press kind="sm" label="Add" on={ref.trim() !== ''} onPress={add} />
    </div>
  )
}

/** The newest pictures of the person’s work. */
function YourPictures({ picked, onPick }: { picked: string; onPick(file: string): void }) {
  const { view: pictures = [] } = useRead<YourPicture[]>('/design/projects/any/yourwork')
  if (pictures.length === 0) return
  return (
    <div className="design-yours">
      {pictures.map(({ file, name, where }) => (
        <button
          key={file}
          type="button"
          title={`${name}, ${where}`}
          aria-pressed={file === picked}
          onClick={() => onPick(file)}
        >
          <Picture src={`/design/yourwork?${new URLSearchParams({ file })}`} alt={name} />
        </button>
      ))}
    </div>
  )
}
