import { type Container, CssSyntaxError, type Declaration, parse, Root } from 'postcss'

/** A sheet’s rules; none when it can’t be read, which `sheetProblems` tells. */
export function sheetOf(css: string): Root {
  try {
    return parse(css)
  } catch {
    return new Root()
  }
}

/** Where the sheet isn’t CSS. What stands in it can’t be checked then. */
export function sheetProblems(path: string, css: string): string[] {
  try {
    parse(css)
    return []
  } catch (error) {
    if (!(error instanceof CssSyntaxError)) throw error
    return [`${path}:${error.line}: it isn’t valid CSS (${error.reason}).`]
  }
}

export function declarationsIn(part: Container): Declaration[] {
  const declarations: Declaration[] = []
  part.walkDecls((declaration) => {
    declarations.push(declaration)
  })
  return declarations
}

/** "src/screens/Home.css:12", where a declaration or rule begins. */
export function cssPlace(path: string, { source }: { source?: Declaration['source'] }): string {
  return `${path}:${source?.start?.line ?? 1}`
}
