import { answerRequests } from '#packages/sandbox/child.ts'
import { readForm, type ToReader } from './read-form.ts'

answerRequests((request) => JSON.stringify(readForm(JSON.parse(request) as ToReader)))
