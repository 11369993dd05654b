import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: { fn: 'sentry.get_issue', input: { issue: '12', org: 'acme' }, what: 'this issue' },
})
