import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { escaped } from '#packages/markup'
import { decodedText } from './decoded-text.ts'

/**
 * Writes a plain text as a page that reads the same. Pandoc has no reader for plain text: as Markdown it
 * would lose stars, lines and whatever stands in angle brackets.
 */
export async function textPage(source: string, temp: string): Promise<string> {
  const paragraphs = decodedText(await readFile(source))
    .replace(/\r\n?/g, '\n')
    .split(/\n{2,}/)
    .filter((paragraph) => paragraph.trim() !== '')
    .map((paragraph) => `<p>${paragraph.split('\n').map(lineOf).join('<br>\n')}</p>`)
  const page = join(temp, 'text.html')
  await writeFile(page, `<!doctype html>\n<meta charset="utf-8">\n${paragraphs.join('\n')}\n`)
  return page
}

/** With its indentation and its gaps. */
function lineOf(line: string) {
  return escaped(line.replaceAll('\t', '    ')).replace(/^ +| {2,}/g, (blanks) =>
    '&nbsp;'.repeat(blanks.length),
  )
}
