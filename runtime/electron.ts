// What `import … from 'electron'` gives the shell. Each member is checked against Electron's own types.
import type { EventEmitter } from 'node:events'
import type * as Electron from 'electron'
import { app } from './app.ts'
import type { WebContents } from './contents.ts'
import { dialog } from './dialog.ts'
import { ipcMain } from './ipc.ts'
import { Menu } from './menu.ts'
import { shell } from './outside.ts'
import { screen } from './screen.ts'
import { safeStorage } from './secrets.ts'
import { session } from './session.ts'
import { nativeTheme } from './theme.ts'
import { BrowserWindow } from './window.ts'

export { app, BrowserWindow, dialog, ipcMain, Menu, nativeTheme, safeStorage, screen, session, shell }
/**
 * Taken from the default session once, when this module loads; other sessions are not reached
 * through it.
 */
export const { protocol } = session.defaultSession

// These lines do nothing at run time. They make the type check fail when a member that is offered
// here no longer fits Electron's type for it. Members that are not offered are not reported,
// because only the shared names are compared.
app satisfies As<Electron.App, typeof app>
dialog satisfies As<Electron.Dialog, typeof dialog>
ipcMain satisfies As<Electron.IpcMain, typeof ipcMain>
Menu satisfies As<typeof Electron.Menu, typeof Menu>
nativeTheme satisfies As<Electron.NativeTheme, typeof nativeTheme>
protocol satisfies As<Electron.Protocol, typeof protocol>
safeStorage satisfies As<Electron.SafeStorage, typeof safeStorage>
screen satisfies As<Electron.Screen, typeof screen>
session satisfies As<typeof Electron.session, typeof session>
shell satisfies As<Electron.Shell, typeof shell>
BrowserWindow satisfies As<typeof Electron.BrowserWindow, typeof BrowserWindow>
// The line above checks the class itself with its static members; this one checks its instances.
// The cast gives a value of that type without opening a window.
null as unknown as BrowserWindow satisfies As<Electron.BrowserWindow, BrowserWindow>

/** What Electron says of a value, as far as ours offers it. Each class stands for Electron's class of that name. */
type As<Real, Offered> = Real extends (...args: infer Args) => infer Answer
  ? (...args: { [Place in keyof Args]: Ours<Args[Place]> }) => As<Answer, AnswerOf<Offered>>
  : Real extends Promise<infer Answer>
    ? Promise<As<Answer, Awaited<Offered>>>
    : Real extends (infer Item)[]
      ? As<Item, Offered extends (infer OfferedItem)[] ? OfferedItem : never>[]
      : Real extends Uint8Array
        ? Real
        : Real extends object
          ? { [Name in Shared<Real, NonNullable<Offered>>]: As<Real[Name], NonNullable<Offered>[Name]> }
          : Real

/**
 * `never[]` lets functions with any parameters match. What is not a function gives unknown.
 */
type AnswerOf<Offered> = Offered extends (...args: never[]) => infer Answer ? Answer : unknown

/** Without the events, which have too many forms to compare. */
type Shared<Real, Offered> = Exclude<keyof Real & keyof Offered, keyof EventEmitter | keyof typeof EventEmitter>

/**
 * Swaps Electron's classes for ours in parameters, so that a method which takes our
 * `BrowserWindow` still fits. A union is handled part by part: `BrowserWindow | undefined` keeps
 * its undefined.
 */
type Ours<Type> = Type extends Electron.WebContents
  ? WebContents
  : Type extends Electron.BrowserWindow
    ? BrowserWindow
    : Type
