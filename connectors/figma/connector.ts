import { defineConnector } from '#packages/engine'

const SHAPES = [
  ['#f24e1e', 'M8 0h4v8H8a4 4 0 0 1 0-8z'],
  ['#ff7262', 'M12 0h4a4 4 0 0 1 0 8h-4z'],
  ['#a259ff', 'M8 8h4v8H8a4 4 0 0 1 0-8z'],
  ['#1abcfe', 'M12 12a4 4 0 1 1 8 0 4 4 0 0 1-8 0z'],
  ['#0acf83', 'M8 16h4v4a4 4 0 1 1-4-4z'],
]
const paths = SHAPES.map(([colour, path]) => `<path fill="${colour}" d="${path}"/>`).join('')

export const connector = defineConnector({
  id: 'figma',
  name: 'Figma',
  logo: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${paths}</svg>`,
  line: 'Figma files: comments and frames',
  for: ['design'],
  can: 'Bring frames into Design to work from.',
  reads: 'Reads the files you bring frames in from. Never changes them.',
  how: 'Make a personal access token in Figma settings, then paste it here.',
  effort: 2,
})
