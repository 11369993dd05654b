import type { CatalogueTool } from '../engine/types/catalogue.ts'
import { installs } from './installs.ts'

export const DATABASES: CatalogueTool[] = [
  {
    id: 'duckdb',
    name: 'DuckDB',
    kind: 'database',
    line: 'SQL over tables, Parquet and CSV files',
    programs: ['duckdb'],
    version: ['duckdb', '--version'],
    // https://duckdb.org/docs/stable/operations_manual/installing_duckdb/install_script.html
    places: { darwin: ['~/.duckdb/cli/latest'], linux: ['~/.duckdb/cli/latest'] },
    install: installs({
      brew: 'duckdb',
      winget: 'DuckDB.cli',
      scoop: 'duckdb',
      script: 'curl -fsSL https://install.duckdb.org | bash',
      page: 'https://duckdb.org/install/',
    }),
  },
  {
    id: 'sqlite',
    name: 'SQLite',
    kind: 'database',
    line: 'A whole database in one file',
    programs: ['sqlite3'],
    version: ['sqlite3', '--version'],
    install: installs({
      brew: 'sqlite',
      apt: 'sqlite3',
      winget: 'SQLite.SQLite',
      scoop: 'sqlite',
      page: 'https://sqlite.org/download.html',
    }),
  },
  {
    id: 'postgresql',
    name: 'PostgreSQL',
    kind: 'database',
    line: 'psql, for a PostgreSQL server',
    programs: ['psql'],
    version: ['psql', '--version'],
    // Homebrew links it nowhere: https://formulae.brew.sh/formula/libpq
    places: { darwin: ['/opt/homebrew/opt/libpq/bin', '/usr/local/opt/libpq/bin'] },
    install: installs({
      brew: 'libpq',
      apt: 'postgresql-client',
      scoop: 'postgresql',
      page: 'https://www.postgresql.org/download/',
    }),
  },
  {
    id: 'clickhouse',
    name: 'ClickHouse',
    kind: 'database',
    line: 'Fast answers over very many rows',
    programs: ['clickhouse'],
    version: ['clickhouse', '--version'],
    places: { darwin: ['~/.local/bin'], linux: ['~/.local/bin'] },
    install: installs({
      // It leaves the program in the folder that it runs in:
      // https://clickhouse.com/docs/get-started/setup/self-managed/quick-install
      script:
        'mkdir -p ~/.local/bin && cd ~/.local/bin && curl -fsSL https://clickhouse.com/ | CLICKHOUSE_ONLY=1 sh',
      page: 'https://clickhouse.com/docs/install',
    }),
  },
  {
    id: 'redis',
    name: 'Redis',
    kind: 'database',
    line: 'redis-cli, for keys and their values',
    programs: ['redis-cli'],
    version: ['redis-cli', '--version'],
    install: installs({
      brew: 'redis',
      apt: 'redis-tools',
      page: 'https://redis.io/docs/latest/operate/oss_and_stack/install/',
    }),
  },
]
