import {
  ArrowDown,
  ArrowUp,
  Bell,
  Calendar,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  CircleAlert,
  CircleCheck,
  Delete,
  Download,
  Ellipsis,
  FileText,
  FlaskConical,
  Funnel,
  Info,
  Languages,
  LayoutDashboard,
  LayoutGrid,
  Lock,
  Minus,
  Monitor,
  Moon,
  Package,
  PanelLeft,
  Pill,
  Plus,
  Printer,
  Search,
  ShieldAlert,
  ShoppingBasket,
  Snowflake,
  Stethoscope,
  Store,
  Sun,
  Table2,
  Trash2,
  TriangleAlert,
  Truck,
  Wallet,
  X,
} from 'lucide'

/** The icons in use, by their Lucide names. A new one needs its import and its line here. */
const nodes = {
  'arrow-down': ArrowDown,
  'arrow-up': ArrowUp,
  bell: Bell,
  calendar: Calendar,
  check: Check,
  'chevron-down': ChevronDown,
  'chevron-left': ChevronLeft,
  'chevron-right': ChevronRight,
  'circle-alert': CircleAlert,
  'circle-check': CircleCheck,
  delete: Delete,
  download: Download,
  ellipsis: Ellipsis,
  'file-text': FileText,
  'flask-conical': FlaskConical,
  funnel: Funnel,
  info: Info,
  languages: Languages,
  'layout-dashboard': LayoutDashboard,
  'layout-grid': LayoutGrid,
  lock: Lock,
  minus: Minus,
  monitor: Monitor,
  moon: Moon,
  package: Package,
  'panel-left': PanelLeft,
  pill: Pill,
  plus: Plus,
  printer: Printer,
  search: Search,
  'shield-alert': ShieldAlert,
  'shopping-basket': ShoppingBasket,
  snowflake: Snowflake,
  stethoscope: Stethoscope,
  store: Store,
  sun: Sun,
  'table-2': Table2,
  'trash-2': Trash2,
  'triangle-alert': TriangleAlert,
  truck: Truck,
  wallet: Wallet,
  x: X,
}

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

function element([tag, attributes]: (typeof nodes)[IconName][number]) {
  const written = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`)
  return `<${tag}${written.join('')}/>`
}
