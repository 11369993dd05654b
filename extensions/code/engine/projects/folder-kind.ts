import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import type { CodeProject } from '../types.ts'

/** Bytes of a package.json. */
const LARGEST = 2 ** 20

const APP_ENTRIES = ['ios', 'android', 'app.json', 'Package.swift']
const APP_PACKAGES = ['react-native', 'expo', 'electron', '@capacitor/core', '@tauri-apps/api']
const SITE_ENTRIES = ['index.html', 'public']
const SITE_PACKAGES = [
  ...['next', 'vite', 'astro', 'svelte', '@sveltejs/kit', 'vue', 'nuxt'],
  ...['react-dom', 'gatsby', '@remix-run/react', 'hono'],
]

/** What is made in a folder, by what lies in it. */
export function kindOf(folder: string): CodeProject['kind'] {
  const entries = new Set(entriesIn(folder))
  const packages = packagesOf(folder)
  const holds = (names: string[], from: string[]) =>
    names.some((name) => entries.has(name)) || from.some((name) => packages.has(name))

  const isXcode = [...entries].some((name) => name.endsWith('.xcodeproj'))
  if (isXcode || holds(APP_ENTRIES, APP_PACKAGES)) return 'app'
  return holds(SITE_ENTRIES, SITE_PACKAGES) ? 'site' : 'script'
}

function entriesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}

/** The names under its dependencies; none without a readable package.json. */
function packagesOf(folder: string): Set<string> {
  const file = join(folder, 'package.json')
  try {
    // Somebody’s repository may link it to a device or a pipe, which has no size and may never end.
    const { size } = statSync(file)
    if (size === 0 || size > LARGEST) return new Set()
    const manifest: unknown = JSON.parse(readFileSync(file, 'utf8'))
    if (!isRecord(manifest)) return new Set()
    const { dependencies, devDependencies } = manifest
    return new Set([dependencies, devDependencies].filter(isRecord).flatMap(Object.keys))
  } catch {
    return new Set()
  }
}
