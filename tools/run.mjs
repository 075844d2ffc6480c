// The first step of every command. It runs on whatever Node the machine has (18 or newer):
// installs the dependencies when they are missing or outdated, then hands over to Node 24.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, lstatSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const [script, ...args] = process.argv.slice(2)

installDependencies()
const node = node24()
const done = spawnSync(node, [join(root, script), ...args], { stdio: 'inherit', cwd: root })
if (done.error) fail(`Could not start ${node}: ${done.error.message}`)
process.exit(done.status ?? 1)

function installDependencies() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  const modules = join(root, 'node_modules')
  const stamp = join(modules, '.installed')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  if (lstatSync(modules, { throwIfNoEntry: false })?.isSymbolicLink()) {
    // Others work with that folder too: installing would take it from under them.
    console.log(
      'The linked node_modules has other dependencies. Replace the link by a folder of its own if they matter.',
    )
    return
  }
  console.log('Installing dependencies …')
  // npm tells its scripts where it is; started by hand, the npm on the PATH serves.
  const npm = process.env.npm_execpath
  const install = ['ci', '--no-audit', '--no-fund', '--loglevel=error']
  const result = npm
    ? spawnSync(process.execPath, [npm, ...install], { stdio: 'inherit', cwd: root })
    : spawnSync('npm', install, { stdio: 'inherit', cwd: root, shell: process.platform === 'win32' })
  if (result.status !== 0) fail('The dependencies could not be installed. Check the internet connection and try again.')
  writeFileSync(stamp, lock)
}

function node24() {
  const name = process.platform === 'win32' ? 'node.exe' : 'node'
  const found = [join(root, 'node_modules', 'node', 'bin', name), process.execPath].find(existsSync)
  if (found === process.execPath && Number(process.versions.node.split('.')[0]) < 24) {
    fail('Node 24 is missing: the npm package "node" did not install its program. Delete node_modules and try again.')
  }
  return found
}

function fail(sentence) {
  console.error(sentence)
  process.exit(1)
}
