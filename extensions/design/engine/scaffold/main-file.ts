import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { readDesign } from '../folder/design-file.ts'
import { writeTarget } from '../folder/targets.ts'
import { writeChanged } from '../folder/write-changed.ts'
import type { DesignFile } from '../types/folder.ts'

/** Writes `src/target.css` and `src/main.tsx`; answers whether the latter’s text differed. */
export function writeMain(dir: string, design: DesignFile = readDesign(dir)): boolean {
  mkdirSync(join(dir, 'src'), { recursive: true })
  writeTarget(dir, design)
  const screens = design.screens.filter(({ file }) => file && existsSync(join(dir, file)))
  return writeChanged(join(dir, 'src/main.tsx'), mainText({ ...design, screens }))
}

function mainText({ screens, direction, lang, targets }: DesignFile) {
  const rightToLeft = direction === 'rtl'
  const imports = screens.map(({ file }, index) => {
    const path = `./${file.replace(/^src\//, '').replace(/\.tsx$/, '')}`
    return `import S${index}, * as M${index} from ${JSON.stringify(path)}\n`
  })
  const rows = screens.map(({ id }, index) => `  ${JSON.stringify(id)}: [S${index}, M${index}],\n`)
  return `// Made by Design: it puts this design's screens behind a small hash router (#/checkout).
// Design writes this file again when screens come and go: don't edit it.
import { StrictMode, useEffect, useState } from 'react'
import { createRoot } from 'react-dom/client'
import './fonts.css'
import './tokens.css'
import './base.css'
import './target.css'
${imports.join('')}
type ScreenModule = { default?: unknown; direction?: string; lang?: string }
const screens: Record<string, [React.ComponentType<any>, ScreenModule]> = {
${rows.join('')}}
const FIRST = ${JSON.stringify(screens[0]?.id ?? '')}

// This design reads ${rightToLeft ? 'right to left' : 'left to right'}; a screen may say otherwise: export const direction = '${rightToLeft ? 'ltr' : 'rtl'}'.
const DIRECTION = ${JSON.stringify(direction ?? 'ltr')}
const LANG = ${JSON.stringify(lang ?? (rightToLeft ? 'ar' : 'en'))}

const page = document.documentElement
page.dataset.theme = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light'

// The target it runs as is the Vite mode (npm run dev -- --mode phone-app), else the design's first.
// The rules of src/target.css follow it.
const TARGETS = ${JSON.stringify(targets)}
const MODE = import.meta.env.MODE ?? ''
page.dataset.target = TARGETS.includes(MODE) ? MODE : TARGETS[0]

function App() {
  const [hash, setHash] = useState(location.hash)
  useEffect(() => {
    const follow = () => setHash(location.hash)
    addEventListener('hashchange', follow)
    return () => removeEventListener('hashchange', follow)
  }, [])

  const [id, state] = plain(hash).replace(/^#\\/?/, '').split('~')
  const [Screen, its] = screens[Object.hasOwn(screens, id) ? id : FIRST] ?? []
  page.dir = its?.direction ?? DIRECTION
  page.lang = its?.lang ?? (its?.direction === 'rtl' ? 'ar' : LANG)
  return Screen ? <Screen state={state} /> : <p style={{ padding: 40 }}>No screens yet.</p>
}

// An address writes letters such as "ü" as numbers.
function plain(hash: string) {
  try {
    return decodeURIComponent(hash)
  } catch {
    return hash
  }
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <App />
  </StrictMode>,
)
`
}
