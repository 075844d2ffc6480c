/*
 * Starts whole programs on the runtime and compares what they report back. A function given to
 * `program.run` gets Electron's interface and the fixture's `tools`, and its result is what the
 * assertions look at. The tests of the first suite share one program and run in turn, so each
 * destroys its windows before the next begins. Those of the second start their own, because they
 * end or kill them, and can run side by side.
 */
import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, readFileSync, readlinkSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { after, before, suite, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { chromium } from 'playwright-core'
import { startProgram } from './fixtures/start.ts'

type Program = Awaited<ReturnType<typeof startProgram>>

suite('a page', () => {
  let program: Program
  before(async () => {
    program = await startProgram([], { DORVANI_DEBUG: '1' })
    await program.ready
  })
  // `await using` would end with the function that holds it, so the shared program is disposed of
  // by hand.
  after(() => program[Symbol.asyncDispose]())

  test('gets what the shell serves, and gives up what it no longer wants', async () => {
    const result = await program.run(async (_electron, tools) => {
      const requests: string[] = []
      const givenUp: string[] = []
      const serve = tools.serve
      // Notes each request and leaves those under /late without an answer. They can end only
      // through their signal, which is what the test waits for.
      tools.serve = async (request) => {
        const { pathname } = new URL(request.url)
        requests.push(`${request.method} ${request.url}`)
        if (!pathname.startsWith('/late')) return serve(request)
        return new Promise(() => request.signal.addEventListener('abort', () => givenUp.push(pathname)))
      }
      const until = async (isSo: () => boolean | undefined) => {
        // Looks again every 5 ms. A condition that never comes true keeps the test waiting instead
        // of failing it.
        while (!isSo()) await new Promise((next) => setTimeout(next, 5))
      }
      const window = await tools.open('/start?x=1#there')
      const page = window.webContents
      // The bytes 200 and 255 are no valid UTF-8, so they come back intact only if the body is
      // never treated as text. The awaited fetch before `stop.abort()` gives /late time to reach
      // the shell.
      const bytes = await page.executeJavaScript(`(async () => {
        const answer = await fetch('/echo', { method: 'POST', body: new Uint8Array([0, 200, 255]) })
        const stop = new AbortController()
        fetch('/late', { signal: stop.signal }).catch(() => {})
        fetch('/later')
        await fetch('/echo')
        stop.abort()
        return [...new Uint8Array(await answer.arrayBuffer())]
      })()`)
      const visited: unknown[] = []
      page.on('did-navigate', (_event, url, status) => visited.push([url, status]))
      // Leaving the page has to give up /later, which nobody aborted. The 404 still counts as a
      // visit.
      await window.loadURL('test://app/lost')
      // This script can't finish, since its fetch gets no answer. The outer catch takes the
      // failure when the window is destroyed.
      page.executeJavaScript("fetch('/latest').catch(() => {})").catch(() => {})
      await until(() => requests.at(-1)?.endsWith('/latest') && givenUp.includes('/later'))
      window.destroy()
      await until(() => givenUp.includes('/latest'))
      // Later tests use the same `tools` and need the real answers back.
      tools.serve = serve
      return { requests, bytes, givenUp, visited }
    })
    assert.deepEqual(result, {
      requests: [
        'GET test://app/start?x=1',
        'POST test://app/echo',
        'GET test://app/late',
        'GET test://app/later',
        'GET test://app/echo',
        'GET test://app/lost',
        'GET test://app/latest',
      ],
      bytes: [0, 200, 255],
      givenUp: ['/late', '/later', '/latest'],
      visited: [['test://app/lost', 404]],
    })
  })

  test('speaks with the shell in every way, and cannot reach the preload script', async () => {
    const result = await program.run(async ({ ipcMain }, tools) => {
      const senders = new Set<unknown>()
      ipcMain.handle('same', (event, value) => {
        senders.add(event.senderFrame?.url)
        return value
      })
      ipcMain.handle('fails', () => {
        throw new Error('no such thing')
      })
      ipcMain.on('sum', (event, ...numbers: number[]) => {
        // News that come while the page waits are heard after the answer.
        event.sender.send('news', 'of the sum')
        // The answer is set only after the listener has returned, so the page's call must stay
        // blocked until then.
        setTimeout(() => {
          event.returnValue = numbers.reduce((sum, number) => sum + number)
        }, 20)
      })
      const told = new Promise((done) => ipcMain.once('tell', (_event, ...words) => done(words)))
      const window = await tools.open()
      // The value holds what JSON would lose or refuse: a date, bytes, a map, a bigint, undefined,
      // a gap in a list and NaN. A function can't be cloned, so that call has to fail.
      const answers = await window.webContents.executeJavaScript(`(async () => {
        const heard = []
        bridge.on('news', (text) => heard.push(text))
        bridge.send('tell', 'one', undefined)
        const value = { at: new Date(5), bytes: new Uint8Array([7]), map: new Map([['a', 1n]]), none: undefined, list: [, NaN] }
        const same = await bridge.invoke('same', value)
        const sum = bridge.ask('sum', 1, 2, 3)
        heard.push('sum ' + sum)
        await new Promise((done) => setTimeout(done, 50))
        return {
          same: [same.at.getTime(), same.bytes[0], String(same.map.get('a')), 'none' in same, String(same.list)],
          heard,
          refused: await bridge.invoke('fails').catch((reason) => reason.message),
          cloned: await bridge.invoke('same', () => {}).catch(() => 'refused'),
          hidden: typeof hidden,
          frozen: Object.isFrozen(bridge.list.inner) && bridge.list instanceof Object,
          fromPreload,
        }
      })()`)
      window.destroy()
      return { ...answers, told: await told, senders: [...senders] }
    })
    assert.deepEqual(result, {
      same: [5, 7, '1', true, ',NaN'],
      heard: ['sum 6', 'of the sum'],
      refused: "Error invoking remote method 'fails': Error: no such thing",
      cloned: 'refused',
      hidden: 'undefined',
      frozen: true,
      fromPreload: 42,
      told: ['one', null],
      senders: ['test://app/'],
    })
  })

  test('gets long answers unchanged', async () => {
    const result = await program.run(async ({ ipcMain }, tools) => {
      // With 'دواء' and its two-character rest, the text has 4 + 2 × 200,000 = 400,004 characters.
      ipcMain.on('long', (event, begin: string, rest: string) => {
        const text = begin + rest.repeat(200_000)
        event.returnValue = { text, list: Array(100_000).fill(begin), both: [text, text] }
      })
      const window = await tools.open()
      // Each pair is a trap for some way of passing text: letters beyond Latin, a NUL with a
      // quote, a leading byte order mark that decoders like to drop, and half a surrogate pair
      // that UTF-8 can't hold. The page builds the same text itself to compare.
      const sound = await window.webContents.executeJavaScript(`
        [['a', 'b'], ['دواء', '\\0"'], ['\\uFEFF', 'a'], ['\\uD800', 'a']].map(([begin, rest]) => {
          const { text, list, both } = bridge.ask('long', begin, rest)
          const isText = (other) => other === begin + rest.repeat(200_000)
          return isText(text) && both.every(isText) && list.length === 100_000 && list.every((one) => one === begin)
        })`)
      window.destroy()
      return sound
    })
    assert.deepEqual(result, [true, true, true, true])
  })

  test('asks the shell before it opens a window, goes elsewhere or closes', async () => {
    const result = await program.run(async ({ ipcMain, BrowserWindow }, tools) => {
      const seen: unknown[] = []
      // Answers with the length of the word, which the page needs for its next word: 'aa' gives 2,
      // and 'a'.repeat(2) gives 'aa' again. A lost answer would show as a different second word.
      ipcMain.on('last words', (event, word) => {
        event.returnValue = word.length
        seen.push(word)
      })
      const window = await tools.open()
      const page = window.webContents
      // The last argument makes the script count as an act of the user, without which the browser
      // may block new windows.
      const run = (script: string) => page.executeJavaScript(`(async () => { ${script} })()`, true)
      page.setWindowOpenHandler(({ url }) => {
        if (url.endsWith('/no')) return { action: 'deny' }
        return {
          action: 'allow',
          overrideBrowserWindowOptions: { width: 300, height: 200, webPreferences: { preload: tools.preload } },
        }
      })
      page.on('will-navigate', (event, url) => {
        seen.push(url)
        event.preventDefault()
      })
      seen.push(await run("return window.open('/no')"))

      // The wait begins before the act that it waits for; begun afterwards, it could miss the
      // event.
      const opened = tools.next<Electron.BrowserWindow>(page, 'did-create-window')
      await run("globalThis.popup = window.open('/yes')")
      const popup = await opened
      await tools.next(popup.webContents, 'did-finish-load')
      seen.push(await popup.webContents.executeJavaScript('[bridge.href, innerWidth, innerHeight, opener !== null]'))
      seen.push(await run("popup.close(); return 'closed'"))

      const linked = tools.next<Electron.BrowserWindow>(page, 'did-create-window')
      await run("document.body.innerHTML = '<a target=_blank href=/link>'; document.querySelector('a').click()")
      const other = await linked
      await tools.next(other.webContents, 'did-finish-load')
      seen.push(other.webContents.getURL())

      const refused = tools.next(page, 'will-navigate')
      await run("location.href = 'https://example.com/'")
      await refused
      await run("location.href = 'mailto:somebody@example.com'")
      seen.push(page.getURL())

      // In a page that goes, the shell still gets every word and the page every answer.
      const speakLast =
        "addEventListener('pagehide', () => bridge.ask('last words', 'a'.repeat(bridge.ask('last words', 'aa'))))"
      await run(speakLast)
      await window.loadURL('test://app/next')
      // The first listener went with its page, so the new page needs one too. `loadURL` itself
      // raises no will-navigate, or the listener above would have stopped it.
      await run(speakLast)
      // Refuses only the first close. The window survives that one, and the second makes the page
      // speak its last words before it goes.
      window.once('close', (event) => event.preventDefault())
      window.close()
      seen.push(window.isDestroyed())
      window.close()
      await tools.next(window, 'closed')
      // The window that the link opened is still there.
      for (const left of BrowserWindow.getAllWindows()) left.destroy()
      return seen
    })
    assert.deepEqual(result, [
      null,
      ['https://app.test/yes', 300, 200, true],
      'closed',
      'test://app/link',
      'https://example.com/',
      'mailto:somebody@example.com',
      'test://app/',
      ...['aa', 'aa'],
      false,
      ...['aa', 'aa'],
    ])
  })

  test('reaches other servers only as the shell allows', async () => {
    const server = await startServer()
    const result = await program.run(async ({ session }, tools, port) => {
      const { webRequest } = session.defaultSession
      const seen: unknown[] = []
      const window = await tools.open()
      const run = (script: string) => window.webContents.executeJavaScript(`(async () => { ${script} })()`)
      // The socket is kept as a global so that a later script can wait for its end.
      const connect = `return new Promise((done) => {
        globalThis.socket = new WebSocket('ws://127.0.0.1:${port}')
        socket.onopen = () => done('connected')
        socket.onerror = () => done('refused')
      })`
      const load = `return fetch('http://127.0.0.1:${port}/').then((answer) => answer.headers.get('cache-control'), () => 'refused')`

      // The name is spelled as the server sends it, so 'no-store' replaces 'max-age=60' instead of
      // standing beside it.
      webRequest.onHeadersReceived({ urls: [`http://127.0.0.1:${port}/*`] }, ({ responseHeaders }, answer) =>
        answer({ responseHeaders: { ...responseHeaders, 'Cache-Control': ['no-store'] } }),
      )
      seen.push(await run(load), await run(connect))

      const urls = [`http://127.0.0.1:${port}/*`, `ws://127.0.0.1:${port}/*`]
      webRequest.onBeforeRequest({ urls }, (_details, answer) => answer({ cancel: true }))
      // Not awaited yet: the page must be listening before the connections are closed.
      const closed = run('return new Promise((done) => { socket.onclose = () => done("closed") })')
      await session.defaultSession.closeAllConnections()
      seen.push(await closed, await run(load), await run(connect))

      // Null takes the blocking listener away. The one for headers has stayed, so the answer is
      // 'no-store' again.
      webRequest.onBeforeRequest({ urls }, null)
      seen.push(await run(load), await run(connect))
      window.destroy()
      return seen
    }, server.port)
    server.close()
    assert.deepEqual(result, ['no-store', 'connected', 'closed', 'refused', 'refused', 'no-store', 'connected'])
  })

  test('keeps its storage to its session, and gets only the permissions that the shell grants', async () => {
    const result = await program.run(async ({ BrowserWindow, session }, tools) => {
      const ours = session.defaultSession
      ours.setPermissionCheckHandler((_contents, permission) => permission === 'notifications')
      const ask = `(async () => {
        const states = ['notifications', 'geolocation'].map((name) => navigator.permissions.query({ name }))
        return [localStorage.kept ?? null, ...(await Promise.all(states)).map(({ state }) => state)]
      })()`
      const first = await tools.open()
      await first.webContents.executeJavaScript("localStorage.kept = 'kept'")
      // The load fails, so there is no window to hold on to here; the loop at the end destroys it
      // with the others.
      const beside = await tools.open('/', { webPreferences: { partition: 'other' } }).catch((reason) => reason.code)
      const second = await tools.open()
      const kept = await second.webContents.executeJavaScript(ask)
      // The origin is given in the shell's spelling. The second page isn't loaded again, so it
      // must see the storage emptied while it runs.
      await ours.clearStorageData({ origin: 'test://app', storages: ['localstorage'] })
      await ours.clearCache()
      const cleared = await second.webContents.executeJavaScript(ask)
      for (const left of BrowserWindow.getAllWindows()) left.destroy()
      return { beside, kept, cleared }
    })
    assert.deepEqual(result, {
      // Only the default session answers the scheme.
      beside: 'ERR_FAILED',
      kept: ['kept', 'granted', 'denied'],
      cleared: [null, 'granted', 'denied'],
    })
  })

  test('comes back after its process was killed', async () => {
    const result = await program.run(async (_electron, tools) => {
      const window = await tools.open()
      const page = window.webContents
      const gone = tools.next(page, 'render-process-gone')
      page.forcefullyCrashRenderer()
      await gone
      page.reload()
      await tools.next(page, 'did-finish-load')
      // The value comes from the preload script, so 42 shows that the script ran again in the new
      // process.
      const answer = await page.executeJavaScript('fromPreload')
      window.destroy()
      return answer
    })
    assert.equal(result, 42)
  })

  test('lets the shell take keys before it, and change its size and zoom', async () => {
    await program.run(async ({ ipcMain }, tools) => {
      const window = await tools.open()
      const page = window.webContents
      // Kept on `tools` because the listeners outlive this call, and the second call below reads
      // what they noted.
      tools.seen = []
      // The shell is expected to hear of F2 and Control+k, but not of a plain letter, Control
      // alone or Escape. Preventing the event keeps k from the page, so there is no 'page k'.
      page.on('before-input-event', (event, { key, control }) => {
        tools.seen.push(`shell ${key}`)
        if (control) event.preventDefault()
      })
      ipcMain.on('key', (_event, key) => tools.seen.push(`page ${key}`))
      await page.executeJavaScript("addEventListener('keydown', ({ key }) => bridge.send('key', key))")
    })
    const profile = join(program.home, 'Dorvani', 'browser')
    // The browser writes the port of its debugging server on the first line of this file.
    const [port] = readFileSync(join(profile, 'DevToolsActivePort'), 'utf8').split('\n')
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    const page = browser.contexts()[0]?.pages().at(-1)
    for (const key of ['a', 'F2', 'Control+k', 'Escape']) await page?.keyboard.press(key)
    // Only ends the connection. The browser goes on running, and the next call still uses its
    // window.
    await browser.close()

    const result = await program.run(async ({ BrowserWindow }, tools) => {
      const [window] = BrowserWindow.getAllWindows()
      if (!window) return
      const page = window.webContents
      // Counts in the page's own pixels, which grow with the zoom: at level 1, 600 × 400 become
      // 600 / 1.2 = 500 and 400 / 1.2 = 333.
      const size = () => page.executeJavaScript('[innerWidth, innerHeight]')
      const sizes = [await size()]
      window.setContentSize(600, 400)
      page.setZoomLevel(1)
      sizes.push(await size())
      page.setZoomLevel(0)
      window.maximize()
      const png = (await page.capturePage()).toPNG()
      // A PNG begins with 8 bytes of signature, then 4 of length and 4 of type; width and height
      // follow at 16 and 20.
      sizes.push([png.readUInt32BE(16), png.readUInt32BE(20)])
      const pdf = await page.printToPDF({ pageSize: 'A5' })
      window.destroy()
      return { keys: tools.seen, sizes, pdf: pdf.toString('latin1', 0, 5) }
    })
    assert.deepEqual(result, {
      keys: ['page a', 'shell F2', 'page F2', 'page Control', 'shell k', 'page Escape'],
      // Each zoom level is a fifth larger than the one before it.
      sizes: [
        [700, 500],
        [500, 333],
        [1366, 768],
      ],
      pdf: '%PDF-',
    })
  })
})

suite('the app', { concurrency: true }, () => {
  test('is alone on its profile and hears of a second start', async () => {
    await using program = await startProgram(['one'])
    assert.equal((await program.ready).at(-1), 'one')
    // Gets the first program's home for its settings, so both want the same profile. The second
    // must end with code 3, and its flag must arrive at the first.
    await using second = await startProgram(['two'], { XDG_CONFIG_HOME: program.home })
    assert.equal(await second.ended, 3)
    assert.deepEqual(await program.run((_electron, tools) => tools.seen), ['two'])
  })

  test('quits when all agree, and starts again when it was asked to', async () => {
    await using program = await startProgram()
    await program.ready
    // The first `quit` is stopped by the window, which stays. The second finds that listener used
    // up and closes the window, but is stopped at will-quit, so the program lives on without
    // windows.
    const refused = await program.run(async ({ app }, tools) => {
      const window = await tools.open()
      window.once('close', (event) => event.preventDefault())
      app.once('will-quit', (event) => event.preventDefault())
      app.quit()
      const afterWindow = window.isDestroyed()
      app.quit()
      await tools.next(app, 'will-quit')
      return [afterWindow, window.isDestroyed()]
    })
    assert.deepEqual(refused, [false, true])
    // Not awaited, because the program ends here; its exit code tells what happened.
    program.run(({ app }) => {
      app.relaunch({ args: [...process.argv.slice(1), 'again'] })
      app.quit()
    })
    assert.equal(await program.ended, 0)
    const sign = join(program.home, 'again')
    // The file appears in the home once the program runs again with the added flag.
    while (!existsSync(sign)) await wait(20)
  })

  test('ends with its own code, or when the browser has died', async () => {
    await using program = await startProgram()
    await program.ready
    program.run(({ app }) => app.exit(7))
    assert.equal(await program.ended, 7)

    await using other = await startProgram()
    process.kill(await browserOf(other), 'SIGKILL')
    assert.equal(await other.ended, 1)
  })

  test('leaves no browser behind when it is killed', async () => {
    await using program = await startProgram()
    // Has to be found while the program lives, since the search runs a function in it. SIGKILL
    // then leaves the program no chance to clean up, yet the browser must go.
    const browser = await browserOf(program)
    program.child.kill('SIGKILL')
    while (isRunning(browser)) await wait(20)
  })
})

/** The browser's process, which notes itself in its profile. */
async function browserOf({ home, ready, run }: Program) {
  await ready
  // Opens a window so that a browser is surely running. `void` keeps the window out of the result.
  await run(async (_electron, tools) => void (await tools.open()))
  // The lock is a symbolic link to a host's name and a process id, such as my-host-4711. The name
  // may hold hyphens itself, so only the last part is taken.
  return Number(
    readlinkSync(join(home, 'Dorvani', 'browser', 'SingletonLock'))
      .split('-')
      .at(-1),
  )
}

function isRunning(id: number) {
  try {
    // Signal 0 is not delivered; it only checks that the process exists, and raises an error when
    // it doesn't.
    return process.kill(id, 0)
  } catch {
    return false
  }
}

/** Answers requests, and accepts web sockets. */
async function startServer() {
  const server = createServer((_request, response) => {
    // The page belongs to another origin, so without the first header its fetch would fail and
    // look like a refusal by the shell.
    response.writeHead(200, {
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Expose-Headers': 'Cache-Control',
      'Cache-Control': 'max-age=60',
    })
    response.end('answer')
  })
  server.on('upgrade', ({ headers }, socket) => {
    // The WebSocket standard wants the client's key joined with this fixed text, hashed and sent
    // back. The browser drops the connection when the result doesn't match.
    const key = `${headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`
    const accept = createHash('sha1').update(key).digest('base64')
    // An error on a socket without a listener would end the whole test process.
    socket.on('error', () => {})
    socket.write(
      `HTTP/1.1 101 OK\r\nUpgrade: websocket\r\nConnection: upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`,
    )
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return {
    port: (server.address() as AddressInfo).port,
    close() {
      server.close()
      // `close` only stops new connections, and those kept open for further requests could hold
      // the test process up.
      server.closeAllConnections()
    },
  }
}
