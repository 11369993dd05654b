/* Posts which of the items given are the same or look alike. */
import { parentPort, workerData } from 'node:worker_threads'
import { groupAlike } from './group-alike.ts'

parentPort?.postMessage(groupAlike(workerData))
