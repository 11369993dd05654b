/*
 * What is read of GitHub’s answers. Any of it may be missing or null.
 * https://docs.github.com/en/rest
 */

export interface GitHubUser {
  /**
   * Without a login, `personOf` treats the account as nobody.
   */
  login?: string
  name?: string | null
  avatar_url?: string
}

export interface GitHubLabel {
  name?: string
}

/** An issue, or a pull request as its issue. */
export interface GitHubIssue {
  number?: number
  title?: string
  state?: string
  state_reason?: string | null
  body?: string | null
  user?: GitHubUser | null
  /**
   * Read only when `assignees` is missing or empty.
   */
  assignee?: GitHubUser | null
  assignees?: GitHubUser[]
  /**
   * For a pull request, `merged_by` is preferred to this as the one who ended it.
   */
  closed_by?: GitHubUser | null
  /** Plain texts in old answers. */
  labels?: (GitHubLabel | string)[]
  milestone?: {
    title?: string
    open_issues?: number
    closed_issues?: number
    due_on?: string | null
  } | null
  comments?: number
  created_at?: string
  updated_at?: string
  html_url?: string
  repository_url?: string
  /** There for a pull request. */
  pull_request?: { merged_at?: string | null }
  draft?: boolean
}

/**
 * Has its own merge fields in place of `pull_request`, which only the issue form carries.
 */
export interface GitHubPull extends Omit<GitHubIssue, 'pull_request'> {
  /**
   * Either this or `merged_at` is enough to count as merged. Both are looked at before `state`,
   * since a merged pull request is closed too.
   */
  merged?: boolean
  merged_at?: string | null
  merged_by?: GitHubUser | null
  /**
   * People only; teams stand apart below, and `behindOf` doesn't count them among the reviewers.
   */
  requested_reviewers?: GitHubUser[]
  requested_teams?: { name?: string }[]
  /**
   * `detailOf` needs `sha` to ask for the checks; without it they stay null.
   */
  head?: { ref?: string; sha?: string }
  base?: { ref?: string }
  commits?: number
  additions?: number
  deletions?: number
  changed_files?: number
}

export interface GitHubComment {
  id?: number
  user?: GitHubUser | null
  body?: string | null
  created_at?: string
  html_url?: string
}

export interface GitHubReview {
  user?: GitHubUser | null
  state?: string
}

export interface GitHubFile {
  filename: string
  status?: string
  additions?: number
  deletions?: number
  /**
   * Missing for files without a text diff, such as binary ones.
   */
  patch?: string
}

export interface GitHubRepo {
  full_name?: string
  description?: string | null
  default_branch?: string
  private?: boolean
  archived?: boolean
  language?: string | null
  topics?: string[]
  stargazers_count?: number
  pushed_at?: string | null
  html_url?: string
  owner?: GitHubUser | null
  permissions?: { push?: boolean }
  allow_merge_commit?: boolean
  allow_squash_merge?: boolean
  allow_rebase_merge?: boolean
}

export interface GitHubCommit {
  sha?: string
  /**
   * The GitHub account, null when the commit matches none. The names inside `commit` come from git
   * itself and needn't belong to an account.
   */
  author?: GitHubUser | null
  commit?: {
    message?: string
    author?: { name?: string; date?: string } | null
    committer?: { name?: string; date?: string } | null
  }
}

export interface GitHubNotification {
  id: string
  reason?: string
  unread?: boolean
  updated_at?: string
  repository?: { full_name?: string; html_url?: string }
  subject?: {
    title?: string
    type?: string
    url?: string | null
    latest_comment_url?: string | null
  }
}

/** Something that happened in an issue or pull request; comments, reviews and commits too. */
export interface GitHubEvent {
  /**
   * Tells the kinds of event apart. Nearly all other fields belong to some kinds only, so check
   * that a field is there before using it.
   */
  event?: string
  id?: number
  /**
   * Who did it, for most kinds; a review names its writer in `user`, and a commit has only the
   * names in `author` and `committer`.
   */
  actor?: GitHubUser | null
  user?: GitHubUser | null
  created_at?: string
  /** Of a review. */
  submitted_at?: string
  state?: string
  body?: string | null
  /** Of a commit. */
  sha?: string
  message?: string
  author?: { name?: string; date?: string }
  committer?: { name?: string; date?: string }
  /** Of a merge. */
  commit_id?: string | null
  label?: GitHubLabel
  assignee?: GitHubUser | null
  requested_reviewer?: GitHubUser | null
  requested_team?: { name?: string } | null
  rename?: { from?: string; to?: string }
  /**
   * The issue or pull request that mentioned this one.
   */
  source?: { issue?: GitHubIssue }
}

/**
 * One row of `check_runs`, as `checksOf` reads it.
 */
export interface GitHubCheck {
  name?: string
  status?: string
  /**
   * Null until the check has completed, so null doesn't mean failed.
   */
  conclusion?: string | null
  started_at?: string | null
  completed_at?: string | null
  output?: { title?: string | null }
}
