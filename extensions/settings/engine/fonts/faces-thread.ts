/* Posts the families that are installed on this computer. */
import { parentPort } from 'node:worker_threads'
import { fonts } from '#packages/os'

parentPort?.postMessage(fonts())
