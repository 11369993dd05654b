import { parentPort, workerData } from 'node:worker_threads'
import { cleanDrawn, type Drawn } from './clean-drawn.ts'

parentPort?.postMessage(cleanDrawn(workerData as Drawn))
