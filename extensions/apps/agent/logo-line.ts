import { glyphProblem, LOGO_FIX, unwrapLogo } from '#packages/engine'
import { LOGO_FINE } from '../engine/texts.ts'

const ATTRIBUTE = /([a-z0-9:-]+)\s*=\s*("[^"]*"|'[^']*')/gi

const LAYERS = ['class="t1"', 'class="t2"']

/** How a declared logo will look as a mark, and what to mend. */
export function logoLine(declared: unknown): string {
  const logo = typeof declared === 'string' ? declared : ''
  const problem = glyphProblem(logo)
  if (problem) {
    return `Logo: it isn’t drawn: ${problem}. ${LOGO_FIX} No <svg> tag around them (the kit’s Its logo).`
  }

  const wrongs = wrongsOf(logo)
  if (wrongs.length === 0) return LOGO_FINE
  return `Logo: it draws wrong: ${wrongs.join('; ')}. Draw it as two filled layers, class t1 and t2, with no <svg> tag, no colours and no strokes (the kit’s Its logo).`
}

/** What keeps a drawing of plain shapes from looking as our marks do. */
function wrongsOf(logo: string): string[] {
  const wrongs: string[] = []
  const attributes = [...logo.matchAll(ATTRIBUTE)].map(([text, name = '', value = '']) => ({
    text,
    name: name.toLowerCase(),
    value: value.slice(1, -1),
  }))
  const setOf = (...names: string[]) =>
    attributes.find(({ name, value }) => names.includes(name) && value.trim() !== 'none')

  if (unwrapLogo(logo).body !== logo) wrongs.push('an <svg> tag around it')
  const colour = setOf('fill', 'stroke')?.text ?? /currentcolor/i.exec(logo)?.[0]
  if (colour) wrongs.push(`colours of its own (${colour.replace(/\s+/g, ' ')})`)
  if (attributes.some(({ name }) => /^(?:fill-|stroke-)?opacity$/.test(name))) {
    wrongs.push('an opacity of its own')
  }
  if (setOf('stroke', 'stroke-width')) wrongs.push('strokes')
  if (!LAYERS.some((layer) => logo.includes(layer))) {
    wrongs.push('no shape of class t1 or t2, so it is drawn as lines')
  }
  return wrongs
}
