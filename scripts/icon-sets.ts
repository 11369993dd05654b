import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'

/*
 * Makes the icon sets that designs draw with, from their published packages. Of each set it takes
 * the one style that goes with text: lines, where the set has them. For newer icons change the
 * versions here and run it again; the licences beside the files are kept by hand.
 */

const SETS = [
  {
    id: 'lucide',
    name: 'Lucide',
    style: 'Even lines with round ends',
    from: 'lucide',
    version: '1.2.164',
  },
  {
    id: 'phosphor',
    name: 'Phosphor',
    style: 'Friendly, finely drawn lines',
    from: 'ph',
    version: '1.2.2',
    otherStyles: /-(?:thin|light|bold|fill|duotone)$/,
  },
  {
    id: 'material',
    name: 'Material Symbols',
    style: 'Plain and exact, as on Android',
    from: 'material-symbols',
    version: '1.2.98',
    // The bare name is the filled icon there.
    lines: '-outline',
    otherStyles: /-(?:outline|rounded|sharp)$/,
  },
  {
    id: 'tabler',
    name: 'Tabler',
    style: 'Even lines, the most to choose from',
    from: 'tabler',
    version: '1.2.46',
    otherStyles: /-filled$/,
  },
  {
    id: 'heroicons',
    name: 'Heroicons',
    style: 'Thin lines, a small and tidy set',
    from: 'heroicons',
    version: '1.2.3',
    otherStyles: /-solid$/,
  },
]

interface Published {
  icons: Record<string, { body: string; hidden?: true }>
  width?: number
  height?: number
}

const target = join(import.meta.dirname, '../extensions/design/engine/icons')
const scratch = mkdtempSync(join(tmpdir(), 'icon-sets-'))
try {
  const packages = SETS.map(({ from, version }) => `@iconify-json/${from}@${version}`)
  execFileSync('npm', ['install', '--ignore-scripts', '--prefix', scratch, ...packages])
  for (const set of SETS) writeSet(set)
} finally {
  rmSync(scratch, { recursive: true })
}

function writeSet({ id, name, style, from, lines = '', otherStyles }: (typeof SETS)[number]) {
  const folder = join(scratch, 'node_modules/@iconify-json', from)
  const { icons: published, width, height }: Published = readJson(join(folder, 'icons.json'))
  const { license } = readJson(join(folder, 'info.json'))

  const icons: Record<string, string> = {}
  for (const [icon, { body, hidden }] of Object.entries(published)) {
    if (hidden || otherStyles?.test(icon)) continue
    icons[icon] = svg(published[icon + lines]?.body ?? body, `0 0 ${width} ${height}`)
  }
  const count = Object.keys(icons).length
  const text = JSON.stringify({ id, name, licence: license.title, style, count, icons })
  writeFileSync(join(target, `${id}.json.gz`), gzipSync(text, { level: 9 }))
  console.log(`${name}: ${count} icons`)
}

/**
 * Colours and strokes go to the `svg` element, where whoever uses the icon can set them: on the
 * shapes inside they would win over it.
 */
function svg(body: string, viewBox: string) {
  const [first = '', tag, attributes = ''] = /^<(\w+)((?: [\w-]+="[^"]*")+)\/?>/.exec(body) ?? []
  const alone = first === body || (tag === 'g' && body.indexOf('</g>') === body.length - 4)
  if (!alone) return `<svg viewBox="${viewBox}">${body}</svg>`

  const look = attributes.match(/ (?:fill|stroke)[\w-]*="[^"]*"/g) ?? []
  const own = look.reduce((rest, attribute) => rest.replace(attribute, ''), attributes)
  const inside = first === body ? `<${tag}${own}/>` : `<g${own}>${body.slice(first.length)}`
  return `<svg viewBox="${viewBox}"${look.join('')}>${inside.replace(/^<g>(.*)<\/g>$/, '$1')}</svg>`
}

function readJson(file: string) {
  return JSON.parse(readFileSync(file, 'utf8'))
}
