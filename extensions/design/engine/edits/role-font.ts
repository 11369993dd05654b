import { missing, upperFirst } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'
import { sameName } from '../fonts/shipped.ts'
import { writeFonts } from '../fonts/write-fonts.ts'
import { isType } from '../system/token-kinds.ts'
import { readVars, setVar, type TokenVar } from '../system/tokens.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionRow } from '../types/rows.ts'
import { paneEdit } from './edit.ts'
import { TOKENS, writeTokens } from './set-token.ts'
import { withFamily } from './with-family.ts'

/** Sets a type role, such as "heading", in one of the design’s families, or in the system’s font. */
export function setRoleFont(project: DesignProject, role: string, family?: string): VersionRow {
  return paneEdit(project, 'Change the type', [], (dir) => {
    const font = family === undefined ? undefined : familyOf(dir, family)
    let line = ''
    writeTokens(dir, (css) => {
      const { name, light, dark } = typeOf(css, role)
      line = `${roleName(name)} is in ${font?.family ?? 'the system font'} now`
      const hasDark = dark !== undefined && dark !== light
      const values = {
        light: withFamily(light, font),
        ...(hasDark && { dark: withFamily(dark, font) }),
      }
      return setVar(css, name, values)
    })
    writeFonts(dir)
    return { files: [TOKENS], line }
  })
}

function typeOf(css: string, role: string): TokenVar {
  const names = [role, `--${role}`, `--type-${role}`]
  const token = readVars(css).find(({ name }) => names.includes(name))
  if (!token || !isType(token)) throw missing(`This design has no type role called ${role}.`)
  return token
}

function familyOf(dir: string, name: string) {
  const font = readDesign(dir).fonts?.find(({ family }) => sameName(family, name))
  if (!font) {
    throw missing(`${name} isn’t one of this design’s fonts.`, 'Add it in System › Fonts first.')
  }
  return font
}

/** "--type-sub-heading" is "Sub heading". */
function roleName(token: string) {
  const words = token.replace(/^--(?:type|font)-/, '').replaceAll('-', ' ')
  return upperFirst(words)
}
