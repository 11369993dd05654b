import { hitOf, playedGitHub } from '../../tests/fakes/github.ts'
import { connectorSuite } from '../src/test-suite.ts'

connectorSuite(import.meta.dirname, {
  read: {
    fn: 'github.issue',
    input: { repo: 'acme/web', number: 7 },
    what: 'Issue #7 in acme/web',
  },
  look: {
    service: 'github',
    page: 50,
    holds(messages) {
      const hits = messages.map(({ at }, n) =>
        hitOf(n + 1, { created_at: new Date(at).toISOString(), body: 'Look, @ada.' }),
      )
      return playedGitHub({ notifications: [], 'search/issues': hits }).fetch
    },
  },
})
