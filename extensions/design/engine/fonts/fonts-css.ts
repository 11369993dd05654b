import { extname } from 'node:path'
import type { FontFace, FontFamily } from '../types/folder.ts'

const HEADER = `/* Made by Design from this design's fonts (fonts/ and design.json). Design writes this file again when fonts come and go;
   use a family by its name in the type roles of src/tokens.css. */
`

const FORMAT: Readonly<Record<string, string>> = {
  '.woff': 'woff',
  '.ttf': 'truetype',
  '.otf': 'opentype',
}

/** The text of `src/fonts.css`. */
export function fontsCss(families: readonly FontFamily[]): string {
  const rules = families.flatMap(({ family, faces }) => faces.map((face) => ruleOf(family, face)))
  return `${HEADER}${rules.join('\n')}\n`
}

function ruleOf(family: string, { file, weight, style, range }: FontFace) {
  const format = FORMAT[extname(file).toLowerCase()] ?? 'woff2'
  const lines = [
    `font-family: ${cssString(family)};`,
    `src: url(${cssString(`../fonts/${file}`)}) format("${format}");`,
    `font-weight: ${weight};`,
    `font-style: ${style};`,
    'font-display: swap;',
    ...(range ? [`unicode-range: ${range};`] : []),
  ]
  return `@font-face {\n${lines.map((line) => `  ${line}\n`).join('')}}`
}

/** A text as CSS writes it: names may hold quotes and line breaks. */
function cssString(text: string) {
  const plain = text.replace(/["\\\p{Cc}]/gu, (sign) => `\\${sign.charCodeAt(0).toString(16)} `)
  return `"${plain}"`
}
