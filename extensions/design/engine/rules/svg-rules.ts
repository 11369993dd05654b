/** What an SVG design may hold, told to whoever draws it. */
export const SVG_RULES = `# The rules of this SVG design

The design is its variations, each an SVG file at the top of this folder, side by side. There are no screens, no targets and no app: the files are the design.

- Write SVG files only, at the top of this folder, never in a folder of their own. One file per variation: a request for "three marks" is three files.
- Name each file plainly after what it shows, in lower case with dashes, ending in .svg (north-as-a-needle.svg). Design shows the name in words ("North as a needle").
- Each file is one whole drawing: one \`svg\` element, such as \`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">\`, with a viewBox and no width or height of its own. Square unless the request says otherwise.
- Nothing from outside the file: no script element, no event attributes, no links to other files or the internet, no image element, no web fonts. Words are drawn as shapes (paths), never as a text element in a font.
- Flat shapes and clear colours, drawn so that it still reads small (at 16 px) and large.
- A request for more like one of them ("two more like the needle, rounder") adds new files beside it, each its own idea. The files there stay as they are unless the request asks to change one.
- design.json is Design's: it names the main variation and who drew each. Don't edit it.
`
