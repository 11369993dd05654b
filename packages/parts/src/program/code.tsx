import { useState } from 'react'
import { Code, Tabs } from '#packages/ui'
import type { FileTexts } from '../diff/index.ts'

const LANGUAGES: Record<string, string> = {
  js: 'js',
  mjs: 'js',
  ts: 'ts',
  py: 'python',
  json: 'json',
}

/** A program’s working files as they are now, the program first; and why it doesn’t compile. */
export function ProgramCode(props: { files: FileTexts; problems?: readonly string[] }) {
  const { files, problems = [] } = props
  const paths = Object.keys(files)
  const [picked, setPicked] = useState('')
  const path = paths.includes(picked) ? picked : (paths[0] ?? '')
  return (
    <div className="p-code">
      {paths.length > 1 && (
        <Tabs
          value={path}
          tabs={paths.map((value) => ({ value, label: value }))}
          onChange={setPicked}
        />
      )}
      {problems.length > 0 && (
        <ul className="p-problems">
          {problems.map((problem) => (
            <li key={problem}>{problem}</li>
          ))}
        </ul>
      )}
      {files[path] === null ? (
        <p>This file is no text.</p>
      ) : (
        <Code language={LANGUAGES[path.split('.').at(-1) ?? '']}>{files[path] ?? ''}</Code>
      )}
    </div>
  )
}
