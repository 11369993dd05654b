/*
 * Declares the GitHub connector to the engine: its id, its mark and the texts that describe it. It
 * sends no requests itself. The texts make promises, such as never deleting a repository, which
 * the connector's functions have to keep.
 */
import { defineConnector } from '#packages/engine'
import { markOf } from '#packages/models'

export const connector = defineConnector({
  id: 'github',
  name: 'GitHub',
  logo: markOf('github', 'GH', '#24292f'),
  line: 'issues, pull requests and repositories',
  for: ['inbox', 'chat', 'spaces'],
  can: 'Read your repositories, issues and pull requests, answer and label them, review, merge and open new ones.',
  reads:
    'It reads what your account can see, and public repositories without one. It changes something only when you say so, and never deletes a repository.',
  how: 'Through gh, GitHub’s own program on this computer, or with a token you paste.',
  effort: 2,
  also: ['git', 'repository', 'issues', 'pull requests', 'code'],
})
