import { useState } from 'react'
import { problemOf, sizeWords } from '#packages/contracts'
import { bridge, MARKS, Mark, Pulse, request, say, source } from '#packages/ui'
import type { MessageShown } from '../views.ts'
import { chatPath } from './chat-presses.ts'

type FileShown = NonNullable<MessageShown['files']>[number]

/** Pictures as such, the rest by name. A press saves it. */
export function MessageFiles(props: { chat: string; id: string; files: readonly FileShown[] }) {
  const { chat, id, files } = props
  return (
    <ul className="tessary-files">
      {files.map((file) => (
        <li key={file.n}>
          <MessageFile file={file} path={chatPath(chat, 'files', id, String(file.n))} />
        </li>
      ))}
    </ul>
  )
}

function MessageFile({ file, path }: { file: FileShown; path: string }) {
  const { name, type, size, got } = file
  // The door hands out no SVG to be shown, and a browser can’t draw every other kind.
  const [isPicture, setIsPicture] = useState(/^image\/(?!svg)/i.test(type))
  if (got < size) {
    return (
      <span className="tessary-file">
        <Pulse>
          {name}: {sizeWords(got)} of {sizeWords(size)}
        </Pulse>
      </span>
    )
  }

  async function save(pickPlace: NonNullable<typeof bridge.saveFile>) {
    const to = await pickPlace({ name })
    if (!to) return
    await request('POST', `${path}/save`, { to })
    say({ line: `Saved ${name}.` })
  }

  return (
    <a
      className={isPicture ? 'tessary-file pic' : 'tessary-file'}
      href={source(`${path}?save=1`)}
      download={name}
      title={`Save ${name}`}
      onClick={(event) => {
        if (!bridge.saveFile) return
        event.preventDefault()
        save(bridge.saveFile).catch((error) => say({ line: problemOf(error).line }))
      }}
    >
      {isPicture ? (
        <img src={source(path)} alt={name} loading="lazy" onError={() => setIsPicture(false)} />
      ) : (
        <>
          <Mark mark={MARKS.FILE} size={14} />
          <span>{name}</span>
          <small>{sizeWords(size)}</small>
        </>
      )}
    </a>
  )
}
