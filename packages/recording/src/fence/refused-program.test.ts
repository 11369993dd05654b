import assert from 'node:assert/strict'
import { test } from 'node:test'
import { DEMO_ACCOUNTS, readAccounts } from './accounts.ts'
import { fenceAsks } from './fence-asks.ts'
import { refusedProgram } from './refused-program.ts'

const ADDRESS = 'mira.solenbach@example.com'
const ME = `-a ${ADDRESS}`
const ORG = 'lumenfold-demo'

for (const [line, why] of [
  [`gog ${ME} --readonly gmail search is:unread`],
  [`gog ${ME} --enable-commands-exact gmail.send gmail send`],
  [`/opt/bin/gog --account=${ADDRESS.toUpperCase()} --readonly gmail search`],
  [`gog ${ME} gmail search`, 'gog only reads (--readonly) or runs the one command a send enables'],
  [`gog ${ME} ${ME} --readonly gmail search`, `gog runs only as ${ADDRESS} under a flow, named`],
  ['gog -aeve@example.com --readonly gmail search', `gog runs only as ${ADDRESS}`],
  ['gog --readonly gmail search', `gog runs only as ${ADDRESS}`],
  [`gog ${ME} --readonly --access-token=x gmail`, 'gog never takes a token on its line'],
  ['gog auth list --check --json --no-input'],
  ['gog auth add eve@example.com', 'gog runs only `auth list` of its sign-ins under a flow'],
  ['gog -a eve@example.com auth list', `gog runs only as ${ADDRESS} under a flow`],

  ['gh auth status --hostname github.com'],
  ['gh auth token', 'gh runs only `auth status`'],
  ['gh pr list', `gh runs only \`api\` under a flow (in ${ORG}), never another command`],
  ['gh api user --jq .login'],
  ['gh api user/repos'],
  ['gh api user/repos -q .', 'gh’s answer is filtered'],
  ['gh api user/keys', `gh reads only in ${ORG} under a flow (and who it is signed in as), never`],
  ['gh api graphql', `gh reaches only ${ORG} under a flow, and graphql can’t say where`],
  ['gh api user --hostname ghe.example.com', 'gh reaches only github.com under a flow'],
  ['gh api -X GET', 'gh api names what it asks'],
  [`gh api repos/${ORG}/web/issues?state=all -X GET`],
  [`gh api https://api.github.com/orgs/${ORG}`],
  ['gh api https://api.github.com.example.com/user', 'gh reads only'],
  [`gh api repos/${ORG}/..%2f..%2fada/web`, 'gh reads only'],
  [`gh api repos/${ORG}/../ada/web`, 'gh reads only'],
  [`gh api repos/${ORG}/web/issues -f title=x`],
  ['gh api repos/ada/web/issues?a=1 -f title=x', 'never POST repos/ada/web/issues'],
  [`gh api -iXdelete orgs/${ORG}`, `never DELETE orgs/${ORG}`],
  ['gh api search/issues -f q=x', 'never POST search/issues'],
  ['gh api search/users?q=ada', 'gh searches only issues, code, repositories and commits'],
  ['gh api search/issues?q=x+OR+y', `a search under a flow stays in ${ORG}, and never says OR`],
  ['gh api search/issues?q=%28x%29', 'a search under a flow stays in'],
  ['gh api search/issues?q=%22%28x%29%22'],
  ['gh api search/issues?q=-repo:ada/web', 'a search under a flow looks only in'],
  [`gh api search/issues?q=org:${ORG}+USER:%22ada%22`, 'a search under a flow looks only in'],
  ['gh api -XGET search/issues -F q=@words', 'a search under a flow names its words on the line'],

  [`gh repo clone ${ORG}/web dir -- --depth 1 --branch=main`],
  [`gh repo clone git@github.com:${ORG}/web.git`],
  ['gh repo clone web', `gh clones only ${ORG}’s repositories`],
  [`gh repo clone https://github.com.example.com/${ORG}/web`, 'gh clones only'],
  [`gh repo clone ${ORG}/web -u x`, 'gh repo clone takes a repository and a folder'],
  [`gh repo clone ${ORG}/web -- -b -b --mirror`, 'never --mirror'],

  ['/usr/bin/security find-generic-password', 'the Keychain is never read through a program'],
  ['yt-dlp_macos --cookies=x https://example.com', 'yt-dlp never signs in'],
  ['yt-dlp -P /tmp https://example.com'],
  ['git clone --mirror https://example.com'],
] as const) {
  test(`${why ? 'refused' : 'allowed'}: ${line}`, () => {
    const [command = '', ...args] = line.split(' ')
    const refused = refusedProgram(command, args, DEMO_ACCOUNTS)
    assert.ok(why ? refused?.includes(why) : refused === undefined, refused)
  })
}

test('without an account a program tells of itself alone', () => {
  assert.equal(refusedProgram('gog', ['--version'], {}), undefined)
  assert.equal(refusedProgram('gh', ['--version'], {}), undefined)
  assert.match(refusedProgram('gog', ['auth', 'list'], {}) ?? '', /^no Google account/)
  assert.match(refusedProgram('gh', ['auth', 'status'], {}) ?? '', /^no GitHub login/)
})

for (const [asked, sent, why] of [
  ['-X GET search/issues -f q=is:open', `-X GET search/issues -f q=is:open_org:${ORG}`, 'a field'],
  ['-XGET search/code --field=q=x', `-XGET search/code --field=q=x_org:${ORG}`, 'an inline field'],
  [`search/code?q=x+org:${ORG}&page=2`, `search/code?q=x+org:${ORG}&page=2`, 'inside already'],
  ['search/code?page=2&q=a+b', `search/code?page=2&q=a%20b%20org%3A${ORG}`, 'in the path'],
  ['search/issues', `search/issues?q=org%3A${ORG}`, 'no query'],
  [`search/code?q=x#org:${ORG}`, `search/code?q=x%20org%3A${ORG}`, 'never sent'],
  [`search/code?q=-org:${ORG}`, `search/code?q=-org%3A${ORG}%20org%3A${ORG}`, 'negated'],
  [`search/code?q=NOT+org:${ORG}`, `search/code?q=NOT%20org%3A${ORG}%20org%3A${ORG}`, 'negated'],
  [
    `search/code?q="x"+"org:${ORG}+"`,
    `search/code?q=%22x%22%20%22org%3A${ORG}%20%22%20org%3A${ORG}`,
    'quoted words',
  ],
  ['search/code?q=repo:ada/web', 'search/code?q=repo:ada/web', 'refused anyway'],
  ['user/repos?q=x', 'user/repos?q=x', 'no search'],
] as const) {
  test(`a search stays in the organisation: ${asked} (${why})`, () => {
    const args = ['api', ...asked.split(' ')]
    const answer = fenceAsks('gh', args, DEMO_ACCOUNTS)
    assert.equal(answer.slice(1).join(' ').replace(` org:`, '_org:'), sent)
    assert.deepEqual(fenceAsks('gh', answer, DEMO_ACCOUNTS), answer, 'sent again, it is the same')
  })
}

test('accounts are read from one line', () => {
  assert.deepEqual(readAccounts(' gh = ada ; gog=a@example.com;;gh=eve'), {
    gh: 'eve',
    gog: 'a@example.com',
  })
  assert.deepEqual(readAccounts(''), {})
  for (const part of ['gh', 'git=ada', 'gh=a b']) {
    assert.throws(() => readAccounts(`gog=a@example.com; ${part} `), {
      message: `TESSARY_FLOW_ACCOUNTS is gog=<address>;gh=<login>, not “${part}”`,
    })
  }
})
