import { useState } from 'react'
import { Code, Tabs } from '#packages/ui'
import type { FileTexts } from '../diff/index.ts'

const PROGRAM = 'program.js'

/** By how a file’s name ends. */
const LANGUAGES: Record<string, string> = {
  js: 'js',
  mjs: 'js',
  ts: 'ts',
  py: 'python',
  json: 'json',
  sh: 'sh',
  md: 'md',
}

/** A program’s working files as they are now, and why it doesn’t compile. */
export function ProgramCode(props: { files: FileTexts; problems?: readonly string[] }) {
  const { files, problems = [] } = props
  const paths = Object.keys(files).sort((one, other) => rankOf(one) - rankOf(other))
  const [picked, setPicked] = useState(PROGRAM)
  const path = paths.includes(picked) ? picked : (paths[0] ?? PROGRAM)
  const text = files[path]
  return (
    <div className="p-code">
      {problems.length > 0 && (
        <ul className="p-problems" aria-label="Problems">
          {problems.map((problem) => (
            <li key={problem}>{problem}</li>
          ))}
        </ul>
      )}
      {paths.length > 1 && (
        <Tabs
          value={path}
          tabs={paths.map((value) => ({ value, label: value === PROGRAM ? 'Program' : value }))}
          onChange={setPicked}
        />
      )}
      {text === null && <p className="p-quiet">This file holds no text.</p>}
      {text === '' && <p className="p-quiet">Nothing written yet.</p>}
      {text && <Code language={LANGUAGES[path.split('.').at(-1) ?? '']}>{text}</Code>}
    </div>
  )
}

/** The program stands before what it runs. */
function rankOf(path: string) {
  return path === PROGRAM ? 0 : 1
}
