import { issueOf, playedSentry } from '../../tests/fakes/sentry.ts'
import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: { fn: 'sentry.get_issue', input: { issue: '12', org: 'acme' }, what: 'this issue' },
  look: {
    service: 'sentry',
    page: 100,
    lag: 86_400_000,
    holds(messages) {
      const issues = messages.map(({ at }, n) =>
        issueOf(n + 1, { firstSeen: new Date(at).toISOString() }),
      )
      return playedSentry({ 'organizations/acme/issues/': issues }).fetch
    },
  },
})
