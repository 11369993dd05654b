import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Pages and books are built of boxes, which Markdown can only write as HTML: people would read more
 * tags than text. https://pandoc.org/lua-filters.html
 */
const FILTER = `
local function inside(part) return part.content end

local function plain(part)
  part.attr = pandoc.Attr()
  return part
end

return { { Div = inside, Span = inside, Link = plain, Image = plain } }
`

/** The argument that has pandoc write Markdown without the look of its source. */
export async function plainFilter(temp: string): Promise<string> {
  const path = join(temp, 'plain.lua')
  await writeFile(path, FILTER)
  return `--lua-filter=${path}`
}
