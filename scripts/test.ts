import { spawn } from 'node:child_process'
import { chromeHere } from '../engine/own-chrome.ts'

/*
 * Runs the tests named, or all of them. Pages are drawn by the Chrome that `npm start` would take.
 */

const ALL = '{packages,core,extensions,connectors,engine,app,scripts,tests}/**/*.test.ts'

const { env, execPath, argv } = process
const chrome = env.TESSARY_CHROME ?? chromeHere(env)
const patterns = argv.slice(2)
const tests = spawn(execPath, ['--test', ...(patterns.length > 0 ? patterns : [ALL])], {
  stdio: 'inherit',
  env: { ...env, ...(chrome ? { TESSARY_CHROME: chrome } : {}) },
})
tests.on('close', (code) => process.exit(code ?? 1))
