/*
 * Checks, on literal argument lists and without Electron, how the command line decides the run's
 * flags, its profile folder and which switches are refused.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { hasRefusedSwitch, profileFolder, readRun } from './run.ts'

test('the installed application reads no flag', () => {
  const argv = ['app', '--shot=/tmp/a.png', '--profile=x', '--live']
  // Equal to an empty command line: all three flags were dropped, though --shot alone would switch
  // automation on.
  assert.deepEqual(readRun(argv, true), { ...readRun([], true), installed: true })
  assert.equal(readRun(argv, true).automation, false)
  assert.equal(readRun(argv, false).automation, true)
})

test('a profile name cannot leave the application data folder', () => {
  for (const [name, folder] of [
    ['trial-2_b', '/data/Tavrel-trial-2_b'],
    ['../../etc/x', '/data/Tavrel-etcx'],
    ['محل', '/data/Tavrel-'],
  ]) {
    assert.equal(profileFolder('/data', readRun([`--profile=${name}`], false).flags), folder)
  }
  // No flag gives the plain folder; a name stripped to nothing keeps its hyphen, so the two stay
  // apart.
  assert.equal(profileFolder('/data', readRun([], false).flags), '/data/Tavrel')
})

test('switches that look into the application are refused, in any spelling', () => {
  for (const argument of ['--remote-debugging-port=0', '/PROXY-server=x', '-inspect', '--js-flags=--expose-gc']) {
    assert.equal(hasRefusedSwitch(['app', argument]), true, argument)
  }
  // A refused word counts only directly after the leading --, - or /.
  for (const argument of ['--updated', 'inspect', '--no-proxy-please', 'C:\\inspect']) {
    assert.equal(hasRefusedSwitch(['app', argument]), false, argument)
  }
  assert.equal(hasRefusedSwitch(['--inspect']), false, 'the program itself is no argument')
})
