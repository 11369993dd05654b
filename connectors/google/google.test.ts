import { playedGoogle } from '../../tests/fakes/google.ts'
import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: { fn: 'gmail.read', input: { thread: 't1' }, what: 'That thread' },
  look: {
    service: 'gmail',
    page: 25,
    holds: (mails) => playedGoogle({ mails }).fetch,
  },
})
