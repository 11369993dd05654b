import { parentPort, workerData } from 'node:worker_threads'
import { pngParts } from './png.ts'

const { png, max } = workerData as { png: Uint8Array; max: number }

parentPort?.postMessage(pngParts(Buffer.from(png), max))
