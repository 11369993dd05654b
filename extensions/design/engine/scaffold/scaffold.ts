import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { writeAtomic } from '#packages/store'
import { readDesign, writeDesign } from '../folder/design-file.ts'
import { writeTarget } from '../folder/targets.ts'
import { textIn } from '../folder/write-changed.ts'
import { writeFonts } from '../fonts/write-fonts.ts'
import { NEUTRAL } from '../system/neutral-tokens.ts'
import { writeIcons } from './icons-file.ts'
import { writeMain } from './main-file.ts'

const FOLDERS = ['src/components', 'src/screens', 'icons', 'fonts', 'assets', 'public']

const MIRRORED_ICONS = `/* Icons that point the way (src/icons.tsx marks them) turn round on a right-to-left page. */
[dir="rtl"] svg[data-mirror] {
  transform: scaleX(-1);
}
`

const BASE = `/* What every screen starts from. A screen with its own look sets its own. */
*,
*::before,
*::after {
  box-sizing: border-box;
}
html,
body {
  margin: 0;
}
body {
  background: var(--paper);
  color: var(--ink);
  font: var(--type-body);
  -webkit-font-smoothing: antialiased;
  text-align: start;
}
${MIRRORED_ICONS}`

const IGNORED = ['node_modules/', 'dist/', '.design/', 'refs/', 'Exports/', '.shot-*']

/**
 * Lays a design’s folder out. It replaces nothing that is there, but for the generated files, which
 * are brought up to date.
 */
export function scaffold(dir: string, name: string, target?: TargetId) {
  for (const folder of FOLDERS) mkdirSync(join(dir, folder), { recursive: true })
  for (const [path, text] of Object.entries(firstFiles(name))) {
    if (!existsSync(join(dir, path))) writeAtomic(join(dir, path), text)
  }
  if (!existsSync(join(dir, 'design.json'))) {
    writeDesign(dir, { ...readDesign(dir), name, targets: [target ?? 'desktop'] })
  }
  writeTarget(dir)
  writeFonts(dir)
  writeMain(dir)
  writeIcons(dir)
}

/** Teaches an older `src/base.css` to mirror icons; answers whether it wrote. */
export function ensureBase(dir: string): boolean {
  const file = join(dir, 'src/base.css')
  const text = textIn(file)
  if (text === undefined || text.includes('svg[data-mirror]')) return false
  writeAtomic(file, `${text.trimEnd()}\n${MIRRORED_ICONS}`)
  return true
}

function firstFiles(name: string): Record<string, string> {
  return {
    'src/tokens.css': NEUTRAL,
    'src/base.css': BASE,
    'index.html': `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>${name.replace(/[<>&]/g, '')}</title>
  </head>
  <body>
    <div id="root"></div>
    <script type="module" src="./src/main.tsx"></script>
  </body>
</html>
`,
    '.gitignore': IGNORED.map((line) => `${line}\n`).join(''),
    // Git holds no empty folders.
    'icons/.keep': '',
    'fonts/.keep': '',
    'assets/.keep': '',
  }
}
