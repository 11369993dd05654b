import { join } from 'node:path'
import { readDesign } from '../folder/design-file.ts'
import { writeChanged } from '../folder/write-changed.ts'
import { names } from '../system/icon-sets.ts'
import { iconRefs, OWN_SET } from './icon-refs.ts'
import { mirrors } from './mirrors.ts'
import { iconSvg, ownIcons } from './own-icons.ts'
import { withOwnIds } from './own-ids.ts'
import { svgParts } from './svg-parts.ts'

/**
 * Writes `src/icons.tsx` with the icons in use, and `.design/icons.txt` with all that may be used.
 * Answers the used ones that weren’t found.
 */
export function writeIcons(dir: string, sets: string[] = readDesign(dir).icons.sets): string[] {
  const own = ownIcons(dir)
  const missing: string[] = []
  const rows = iconRefs(dir).flatMap((ref) => {
    const set = ref.slice(0, ref.indexOf('/'))
    const svg = set === OWN_SET || sets.includes(set) ? iconSvg(dir, ref, own) : undefined
    if (svg) return [iconRow(ref, svg)]
    missing.push(ref)
    return []
  })
  writeChanged(join(dir, 'src/icons.tsx'), iconsText(rows))

  const shipped = sets.flatMap((set) => names(set).map((name) => `${set}/${name}`))
  writeChanged(join(dir, '.design/icons.txt'), `${[...shipped, ...own.keys()].join('\n')}\n`)
  return missing
}

function iconRow(ref: string, svg: string) {
  const own = withOwnIds(svg, ref.replace('/', '-'))
  const row = [...svgParts(own), ...(mirrors(ref) ? [1] : [])]
  return `  ${JSON.stringify(ref)}: [${row.map((value) => JSON.stringify(value)).join(', ')}],\n`
}

function iconsText(rows: string[]) {
  return `// Made by Design from the icon sets this design picked (design.json) and your own (icons/). It holds every icon that the
// screens and components use, and Design writes it again after each change: <Icon name="lucide/store" />.
import type { SVGProps } from 'react'

// The third value marks an icon that points the way (an arrow, a chevron): it turns round on a right-to-left page.
const ICONS: Record<string, [Record<string, string>, string, 1?]> = {
${rows.join('')}}

export function Icon({ name, size = 20, ...rest }: { name: string; size?: number } & SVGProps<SVGSVGElement>) {
  const icon = Object.hasOwn(ICONS, name) ? ICONS[name] : undefined
  if (!icon) return null
  const [root, inside, mirrors] = icon
  return (
    <svg
      width={size}
      height={size}
      aria-hidden="true"
      {...root}
      {...(mirrors ? { 'data-mirror': '' } : {})}
      {...rest}
      dangerouslySetInnerHTML={{ __html: inside }}
    />
  )
}
`
}
