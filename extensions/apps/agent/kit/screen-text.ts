import { typeOf } from './in-source.ts'
import { block } from './markdown.ts'

/** What a screen is, and the types of what it is given. */
export function screenText(source: string): string {
  const types = ['ScreenCard', 'OwnScreenProps', 'OwnScreenModule']
    .map((name) => typeOf(source, name))
    .filter(Boolean)
  return [
    'The default export of `ui/index.tsx` is a component that is drawn in the engine’s window with the props below. Every other `.tsx` in `ui/` is another of its pages. React, the kit’s pieces (`@tessary/ui`) and a chat’s pieces (`@tessary/parts/chat`) are the window’s; its own stylesheets are bundled with it.',
    "`read` of a route, for example `read('/today')`, reads the route `GET /today` that its `engine/index.ts` declares. `call` runs a function, through the ask rule like any other.",
    'The window is framed as every workspace’s: a column on the left with its name at the head, its screen in the middle, a column on the right. `ui/index.tsx` may also export `Shelf` (the left column’s list of what there is to pick) and `Side` (the right column, which folds when it returns nothing), with the same props. `route` is where it is: what follows its id in the window’s address, empty at its start. `go` moves there, so that Shelf, screen and Side show the same thing picked. The middle has no margin of its own: leave 24px around what stands there. Hello and Pantry export all three.',
    block('ts', types.join('\n')),
  ].join('\n\n')
}
