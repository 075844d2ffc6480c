/*
 * Adds the pharmacy's own countable things to the nouns that all pages share, each with its Arabic
 * and English forms. The own table is spread last, so its entry wins where both have the same key.
 * The result keeps the type of the shared table and can stand wherever that one is expected.
 */
import { type Noun, NOUNS as SHARED } from '../../wording/nouns.rules.ts'

/**
 * The Arabic forms stand in the order that counting needs: one, two, the plural for 3 to 10, and
 * the singular that follows 11 to 99. So 3 takes أصناف and 11 takes صنفاً. Words ending in ة look
 * the same in the first and last place, since that ending takes no added alif. `satisfies` checks
 * every entry against `Noun` and still keeps the exact keys.
 */
const OWN = {
  strip: { ar: ['شريط', 'شريطان', 'أشرطة', 'شريطاً'], en: ['strip', 'strips'] },
  item: { ar: ['صنف', 'صنفان', 'أصناف', 'صنفاً'], en: ['item', 'items'] },
  line: { ar: ['بند', 'بندان', 'بنود', 'بنداً'], en: ['line', 'lines'] },
  invoice: { ar: ['فاتورة', 'فاتورتان', 'فواتير', 'فاتورة'], feminine: true, en: ['invoice', 'invoices'] },
  po: { ar: ['أمر شراء', 'أمرا شراء', 'أوامر شراء', 'أمر شراء'], en: ['purchase order', 'purchase orders'] },
  customer: { ar: ['زبون', 'زبونان', 'زبائن', 'زبوناً'], en: ['customer', 'customers'] },
  point: { ar: ['نقطة', 'نقطتان', 'نقاط', 'نقطة'], feminine: true, en: ['point', 'points'] },
  batch: { ar: ['تشغيلة', 'تشغيلتان', 'تشغيلات', 'تشغيلة'], feminine: true, en: ['batch', 'batches'] },
  branch: { ar: ['فرع', 'فرعان', 'فروع', 'فرعاً'], en: ['branch', 'branches'] },
  unit: { ar: ['وحدة', 'وحدتان', 'وحدات', 'وحدة'], feminine: true, en: ['unit', 'units'] },
  employee: { ar: ['موظف', 'موظفان', 'موظفين', 'موظفاً'], en: ['employee', 'employees'] },
  supplier: { ar: ['مورد', 'موردان', 'موردين', 'مورداً'], en: ['supplier', 'suppliers'] },
  payment: { ar: ['دفعة', 'دفعتان', 'دفعات', 'دفعة'], feminine: true, en: ['payment', 'payments'] },
  sale: { ar: ['عملية بيع', 'عمليتا بيع', 'عمليات بيع', 'عملية بيع'], feminine: true, en: ['sale', 'sales'] },
  ret: { ar: ['مرتجع', 'مرتجعان', 'مرتجعات', 'مرتجعاً'], en: ['return', 'returns'] },
  time: { ar: ['مرة', 'مرتان', 'مرات', 'مرة'], feminine: true, en: ['time', 'times'] },
  transfer: { ar: ['تحويل', 'تحويلان', 'تحويلات', 'تحويلاً'], en: ['transfer', 'transfers'] },
  tablet: { ar: ['حبة', 'حبتان', 'حبات', 'حبة'], feminine: true, en: ['tablet', 'tablets'] },
  account: { ar: ['حساب', 'حسابان', 'حسابات', 'حساباً'], en: ['account', 'accounts'] },
  shift: { ar: ['وردية', 'ورديتان', 'ورديات', 'وردية'], feminine: true, en: ['shift', 'shifts'] },
  movement: { ar: ['حركة', 'حركتان', 'حركات', 'حركة'], feminine: true, en: ['movement', 'movements'] },
  piece: { ar: ['قطعة', 'قطعتان', 'قطع', 'قطعة'], feminine: true, en: ['piece', 'pieces'] },
  note: { ar: ['ملاحظة', 'ملاحظتان', 'ملاحظات', 'ملاحظة'], feminine: true, en: ['note', 'notes'] },
  tab: { ar: ['تبويب', 'تبويبان', 'تبويبات', 'تبويباً'], en: ['tab', 'tabs'] },
  product: { ar: ['منتج', 'منتجان', 'منتجات', 'منتجاً'], en: ['product', 'products'] },
} satisfies Record<string, Noun>

/** What a pharmacy counts. An item is whatever it sells, not a medicine alone. */
export const NOUNS: typeof SHARED = { ...SHARED, ...OWN }
