import { readFileSync } from 'node:fs'
import { assetPath } from '#packages/store'

/*
 * The files that the kit is made of, by their paths in the app’s own folder. A packaged build ships
 * them all, with the types that `ENGINE` and `SCREEN` name.
 */

/** Reads a file of the app by its path. */
export type ReadSource = (path: string) => string

export const readAsset: ReadSource = (path) => readFileSync(assetPath(path), 'utf8')

export const SDK_SOURCE = 'packages/extension-sdk/src/index.ts'
export const SCREEN_SOURCE = 'packages/ui/src/api/screen.ts'
export const LOOK_SOURCE = 'packages/ui/src/shell/shell.css'
export const PIECES_SOURCE = 'packages/ui/src/kit/kit.css'
export const MARKS_SOURCE = 'packages/ui/src/shell/mark.ts'

/** Hello: a list of greetings you add. */
export const EXAMPLE = 'extensions/apps/agent/example'
export const EXAMPLE_FILES = [
  'extension.ts',
  'functions/add_greeting.ts',
  'engine/index.ts',
  'storage/index.ts',
  'ui/index.tsx',
  'ui/hello.css',
  'package.json',
]

/** Pantry: an agent inside. */
export const PANTRY = 'extensions/apps/agent/pantry'
export const PANTRY_FILES = [
  'extension.ts',
  'storage/index.ts',
  'lib/items.ts',
  'functions/list_items.ts',
  'functions/add_item.ts',
  'functions/make_answer.ts',
  'engine/index.ts',
  'ui/index.tsx',
  'ui/pantry.css',
  'package.json',
]
