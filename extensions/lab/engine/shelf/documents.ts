import { extname, join } from 'node:path'
import { documentsDir, drawersDir, placesDir } from '../places/folders.ts'
import { placeRecords } from '../places/place-records.ts'
import { dataNames, functionNames, modelNames } from '../places/shelves.ts'
import type { ShelfNode } from '../types/shelf.ts'
import { treeOf } from './folder-tree.ts'

const KINDS = [
  ['table', 'a table', ['.csv', '.tsv', '.parquet', '.arrow', '.jsonl', '.xlsx']],
  ['words', 'words', ['.md', '.txt', '.markdown', '.rst']],
  [
    'model',
    'its card',
    ['.safetensors', '.gguf', '.pt', '.bin', '.joblib', '.pkl', '.onnx', '.mlmodel'],
  ],
] as const

/** What a loose file of Drawers is, by its ending. */
export function looseOf(name: string): Required<Pick<ShelfNode, 'kind' | 'view'>> {
  const ending = extname(name).toLowerCase()
  const [kind, view] = KINDS.find(([, , endings]) => endings.some((one) => one === ending)) ?? []
  return kind ? { kind, view } : { kind: 'data', view: 'its file' }
}

const CONFIG = /^drizzle\.config\.(ts|js|mjs|cjs|json)$/

/** Documents, with experiments’ places marked. */
export async function documentsTree(root: string): Promise<ShelfNode[]> {
  const tree = await treeOf(root, documentsDir(root), (name) =>
    CONFIG.test(name) ? { view: 'a Drizzle project' } : {},
  )
  const places = placesDir(root).slice(documentsDir(root).length + 1)
  const experiments = new Map([...placeRecords(root)].map(([id, { place }]) => [place, id]))
  return tree.map((node) => {
    if (node.name !== places || !node.kids) return node
    return { ...node, kids: node.kids.map((place) => withExperiment(place, experiments)) }
  })
}

function withExperiment(place: ShelfNode, experiments: Map<string, string>): ShelfNode {
  const experiment = place.kids && experiments.get(place.name)
  return experiment ? { ...place, experiment, view: 'its experiment' } : place
}

/** The shelves’ models, data and functions, then the drawers. */
export async function drawersTree(root: string): Promise<ShelfNode[]> {
  const models = modelNames(root).map((name) => card('models', name, name, 'model'))
  const data = dataNames(root).map((name) => card('data', name, name, 'table'))
  const functions = functionNames(root).map((name) =>
    card('functions', name, `lab.${name}`, 'function'),
  )
  const shelves = [
    { id: 'models', name: 'Models', kids: models },
    { id: 'data', name: 'Data', kids: data },
    { id: 'functions', name: 'Functions', kids: functions },
  ]
  const drawers = await treeOf(root, drawersDir(root), looseOf)
  return [...shelves.filter(({ kids }) => kids.length > 0), ...drawers]
}

function card(shelf: string, folder: string, name: string, kind: 'model' | 'table' | 'function') {
  const view = kind === 'table' ? 'a table' : 'its card'
  return { id: join(shelf, folder).replaceAll('\\', '/'), name, kind, view }
}
