import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: {
    fn: 'github.issue',
    input: { repo: 'acme/web', number: 7 },
    what: 'Issue #7 in acme/web',
  },
})
