import { useState } from 'react'
import { Btn, Dialog, Failed, Field, go, Label, request, say, Toggle, usePress } from '#packages/ui'
import { place } from '../places.ts'

interface FigmaFile {
  name: string
  pages: { id: string; name: string; frames: { id: string; name: string }[] }[]
}

const NOT_CONNECTED = 'Figma isn’t connected.'
const CONNECT = {
  label: 'Connect Figma',
  onClick: () => go('#/settings/accounts/figma/connect'),
}

/** So many frames aren’t switched one by one. */
const MANY = 5

/** Brings frames of a Figma file in: into a design, or a new one. */
export function FigmaDialog({ design, onClose }: { design?: string; onClose(): void }) {
  const [link, setLink] = useState('')
  const [file, setFile] = useState<FigmaFile>()
  const [off, setOff] = useState<string[]>([])
  const { press, busy, problem } = usePress()
  const frames = file?.pages.flatMap((page) => page.frames) ?? []
  const picked = frames.filter(({ id }) => !off.includes(id)).map(({ id }) => id)

  const look = async () =>
    setFile(await request<FigmaFile>('POST', '/design/figma/file', { link: link.trim() }))
  async function bring() {
    const body = { link: link.trim(), project: design, frames: off.length > 0 ? picked : undefined }
    const answer = await request<{ project: string | null; said: string }>(
      'POST',
      '/design/figma/import',
      body,
    )
    onClose()
    say({ line: answer.said })
    if (answer.project) go(place(answer.project, 'pictures'))
  }
  const hasLink = link.trim() !== ''
  return (
    <Dialog
      title="From Figma"
      onClose={onClose}
      foot={
        file ? (
          <Btn kind="go" on={!busy && picked.length > 0} onClick={() => press(bring)}>
            Bring {picked.length} in
          </Btn>
        ) : (
          <Btn kind="go" on={!busy && hasLink} onClick={() => press(look)}>
            {busy ? 'Reading the file…' : 'Look'}
          </Btn>
        )
      }
    >
      <Field
        label="Link to the Figma file"
        value={link}
        onChange={(next) => {
          setLink(next)
          setFile(undefined)
          setOff([])
        }}
        onEnter={() => hasLink && !file && press(look)}
      />
      {file?.pages.map((page) => (
        <section key={page.id}>
          <Label aside={page.frames.length}>
            {file.name} › {page.name}
          </Label>
          <div className="design-toggles">
            {page.frames.map(({ id, name }) => (
              <Toggle
                key={id}
                label={name}
                on={!off.includes(id)}
                onChange={(on) => setOff(on ? off.filter((one) => one !== id) : [...off, id])}
              />
            ))}
          </div>
        </section>
      ))}
      {frames.length > MANY && (
        <Btn
          kind="quiet sm"
          onClick={() => setOff(off.length > 0 ? [] : frames.map(({ id }) => id))}
        >
          {off.length > 0 ? 'Take all' : 'Take none'}
        </Btn>
      )}
      <Failed problem={problem} fix={problem?.line === NOT_CONNECTED ? CONNECT : undefined} />
    </Dialog>
  )
}
