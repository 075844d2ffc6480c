/*
 * Turns a fixed choice of Lucide icons into strings of SVG shapes. The table holds the library's
 * list of shapes under each name, every shape a pair of tag and attributes; element writes one
 * pair as text, and icons joins them once while the module loads, so that using an icon is only a
 * lookup. The strings bring no svg element of their own, so whoever draws one has to put it around
 * them. A key need not match the library's export: circle-help draws CircleQuestionMark.
 */
import * as lucide from 'lucide'

/** The icons in use, by their Lucide names. */
const nodes = {
  'arrow-down': lucide.ArrowDown,
  'arrow-left-right': lucide.ArrowLeftRight,
  'arrow-up': lucide.ArrowUp,
  'arrow-up-down': lucide.ArrowUpDown,
  'arrow-up-left': lucide.ArrowUpLeft,
  ban: lucide.Ban,
  bell: lucide.Bell,
  'building-2': lucide.Building2,
  calendar: lucide.Calendar,
  'calendar-days': lucide.CalendarDays,
  'chart-column': lucide.ChartColumn,
  check: lucide.Check,
  'chevron-down': lucide.ChevronDown,
  'chevron-left': lucide.ChevronLeft,
  'chevron-right': lucide.ChevronRight,
  'chevron-up': lucide.ChevronUp,
  circle: lucide.Circle,
  'circle-alert': lucide.CircleAlert,
  'circle-check': lucide.CircleCheck,
  'circle-help': lucide.CircleQuestionMark,
  'circle-user-round': lucide.CircleUserRound,
  'clipboard-list': lucide.ClipboardList,
  clock: lucide.Clock,
  'cloud-off': lucide.CloudOff,
  'columns-2': lucide.Columns2,
  'columns-3': lucide.Columns3,
  'copy-x': lucide.CopyX,
  'database-backup': lucide.DatabaseBackup,
  delete: lucide.Delete,
  download: lucide.Download,
  ellipsis: lucide.Ellipsis,
  eye: lucide.Eye,
  'eye-off': lucide.EyeOff,
  'file-text': lucide.FileText,
  'flask-conical': lucide.FlaskConical,
  folder: lucide.Folder,
  funnel: lucide.Funnel,
  'grip-vertical': lucide.GripVertical,
  'hand-coins': lucide.HandCoins,
  info: lucide.Info,
  keyboard: lucide.Keyboard,
  languages: lucide.Languages,
  'layout-dashboard': lucide.LayoutDashboard,
  'layout-grid': lucide.LayoutGrid,
  'list-filter': lucide.ListFilter,
  'list-ordered': lucide.ListOrdered,
  lock: lucide.Lock,
  'lock-open': lucide.LockOpen,
  'log-out': lucide.LogOut,
  'message-square': lucide.MessageSquare,
  minus: lucide.Minus,
  monitor: lucide.Monitor,
  'monitor-smartphone': lucide.MonitorSmartphone,
  moon: lucide.Moon,
  move: lucide.Move,
  package: lucide.Package,
  pause: lucide.Pause,
  'panel-left': lucide.PanelLeft,
  phone: lucide.Phone,
  pill: lucide.Pill,
  pin: lucide.Pin,
  plus: lucide.Plus,
  printer: lucide.Printer,
  'rotate-ccw': lucide.RotateCcw,
  'scan-barcode': lucide.ScanBarcode,
  search: lucide.Search,
  settings: lucide.Settings,
  'shield-alert': lucide.ShieldAlert,
  'shield-check': lucide.ShieldCheck,
  'shield-plus': lucide.ShieldPlus,
  'shopping-basket': lucide.ShoppingBasket,
  'sliders-horizontal': lucide.SlidersHorizontal,
  snowflake: lucide.Snowflake,
  square: lucide.Square,
  stethoscope: lucide.Stethoscope,
  store: lucide.Store,
  sun: lucide.Sun,
  'table-2': lucide.Table2,
  tag: lucide.Tag,
  'trash-2': lucide.Trash2,
  'triangle-alert': lucide.TriangleAlert,
  truck: lucide.Truck,
  upload: lucide.Upload,
  'undo-2': lucide.Undo2,
  'user-check': lucide.UserCheck,
  'user-plus': lucide.UserPlus,
  'user-round': lucide.UserRound,
  'user-round-check': lucide.UserRoundCheck,
  users: lucide.Users,
  wallet: lucide.Wallet,
  'wand-sparkles': lucide.WandSparkles,
  x: lucide.X,
}

/**
 * Taken from the keys of the table, so one entry there adds or removes an icon, and a name without
 * an entry fails the type check.
 */
export type IconName = keyof typeof nodes

/** What stands inside each icon's 24 by 24 picture. */
export const icons = Object.fromEntries(
  Object.entries(nodes).map(([name, shapes]) => [name, shapes.map(element).join('')]),
) as Record<IconName, string>

/** Icons that follow the reading direction, by the first words of their names. */
export const MIRRORED =
  /^(arrow|chart|chevron|door|file|list|log-in|log-out|panel|receipt|redo|reply|send|truck|undo)(-|$)/

/** Inside the 26 by 26 tile of the mark. It is never mirrored. */
export const MARK =
  '<rect width="26" height="26" rx="7"/>' +
  '<path fill-rule="evenodd" d="M7 6h6.2a7 7 0 0 1 0 14H7zM11.3 9.8v2h-2v2.4h2v2h2.4v-2h2v-2.4h-2v-2z"/>'

/**
 * The parameter's type is read from the table and so follows the library's own. For example,
 * ['path', { d: 'M5 12h14' }] becomes a path element whose only attribute is d="M5 12h14".
 */
function element([tag, attributes]: (typeof nodes)[IconName][number]) {
  // Each attribute brings its own leading space, so the pieces join without a separator, and a
  // shape without attributes leaves no gap after its tag.
  const written = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`)
  // The slash closes the shape at once; without it the next shape of the icon would end up inside
  // this one and not be drawn beside it.
  return `<${tag}${written.join('')}/>`
}
