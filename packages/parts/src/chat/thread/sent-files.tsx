import { sizeWords } from '#packages/contracts'
import { MARKS, Mark } from '#packages/ui'
import type { SentFile } from '../items.ts'
import { addressOf } from './door-path.ts'
import { FilePress } from './file-press.tsx'
import { Player } from './tile-list.tsx'

/** The files that came with a message: shown in place where they can be, else a line each. */
export function SentFiles({ files }: { files: readonly SentFile[] }) {
  if (files.length === 0) return
  return (
    <ul className="c-files" aria-label="Files">
      {files.map((file) => (
        <li key={file.path}>
          <SentFileOf file={file} />
        </li>
      ))}
    </ul>
  )
}

function SentFileOf({ file }: { file: SentFile }) {
  const { kind, name, src, bytes, gone, w, h, path } = file
  const address = gone ? undefined : addressOf(src)
  if (address && kind === 'picture') {
    return (
      <FilePress path={path} label={name}>
        <img src={address} alt={name} width={w} height={h} loading="lazy" decoding="async" />
      </FilePress>
    )
  }
  const line = (
    <span className="c-file">
      <Mark mark={kind === 'picture' ? MARKS.PICTURE : MARKS.FILE} />
      {name}
      <small>{gone ? 'can’t be read any more' : bytes !== undefined && sizeWords(bytes)}</small>
    </span>
  )
  const plays = address && (kind === 'video' || kind === 'sound')
  return (
    <>
      {plays && <Player kind={kind} name={name} src={address} />}
      {gone ? line : <FilePress path={path}>{line}</FilePress>}
    </>
  )
}
