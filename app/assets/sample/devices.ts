// The devices of the sample organisation on the evening of 9 November 2026.
import type { Device } from '../org/records.rules.ts'
import { device } from './organisation-records.ts'

/**
 * Builds the device list of the first organisation anew at each call. Each line names a unit from
 * ownUnits() and states what differs from the defaults of device(). A plain string in who is a
 * person id from members(), a pair is the name of somebody not listed there, and leaving it out
 * gives null, as for D18. A sync of today is written as a bare time, while D4, last in contact on
 * 07/11, carries its full date. D7 is still pairing, so its sync and ver are empty and it has a
 * code. Numbering goes on at D20 in the other organisations.
 */
export const devices = (): Device[] => [
  device('D1', 'main', 'till', ['كاشير 1', 'Till 1'], { who: 'fenra', sync: '20:28', here: 1 }),
  device('D2', 'main', 'till', ['كاشير 2', 'Till 2'], { who: 'semra', sync: '20:27' }),
  device('D3', 'main', 'desktop', ['حاسوب الإدارة', 'Office PC'], { who: 'fenra', sync: '20:14' }),
  device('D4', 'main', 'tablet', ['لوح الجرد', 'Stock-take tablet'], {
    who: 'liret',
    st: 'off',
    sync: '07/11/2026 18:42',
    off: '07/11/2026 18:42',
    pend: 14,
    ver: '3.3.8',
    use: 'stock',
  }),
  device('D5', 'karvesh', 'till', ['كاشير الكرادة 1', 'Karrada till 1'], { who: 'tovel', sync: '20:26' }),
  device('D6', 'karvesh', 'till', ['كاشير الكرادة 2', 'Karrada till 2'], { who: 'dorvik', sync: '20:21' }),
  device('D7', 'karvesh', 'phone', ['هاتف التوصيل', 'Delivery phone'], {
    st: 'pair',
    sync: '',
    ver: '',
    code: '418 062',
  }),
  device('D8', 'tolvan', 'till', ['كاشير الأعظمية', 'Adhamiya till'], {
    who: 'havin',
    st: 'sync',
    sync: '20:29',
    pend: 3,
  }),
  device('D9', 'tolvan', 'desktop', ['حاسوب المخزن', 'Stockroom PC'], { who: 'orven', sync: '19:50' }),
  device('D10', 'c-olvek', 'desktop', ['حاسوب الطبيب', 'Doctor’s PC'], { who: 'drolvek', sync: '20:25' }),
  device('D11', 'c-olvek', 'desktop', ['حاسوب الاستقبال', 'Reception PC'], {
    who: ['نور الجادري', 'Noor Jadiri'],
    sync: '20:27',
  }),
  device('D12', 'c-olvek', 'phone', ['هاتف الطبيب', 'Doctor’s phone'], { who: 'drolvek', sync: '18:05' }),
  device('D13', 'c-nevri', 'desktop', ['حاسوب العيادة', 'Clinic PC'], { who: 'nevri', sync: '20:11' }),
  device('D14', 'c-nevri', 'tablet', ['لوح الاستقبال', 'Reception tablet'], {
    who: ['ورود الشمري', 'Wurood Shammari'],
    sync: '19:58',
  }),
  device('D15', 'c-kasdir', 'desktop', ['حاسوب الطبيب', 'Doctor’s PC'], { who: 'kasdir', sync: '20:09' }),
  device('D16', 'lab-k', 'desktop', ['حاسوب الاستقبال', 'Reception PC'], {
    who: ['سجى العبيدي', 'Saja Ubaidi'],
    sync: '20:26',
  }),
  device('D17', 'lab-k', 'desktop', ['حاسوب المختبر', 'Bench PC'], { who: 'velk', sync: '20:22' }),
  device('D18', 'lab-k', 'tablet', ['لوح سحب العينات', 'Sampling tablet'], { sync: '17:40' }),
  device('D19', 'lab-delvin', 'desktop', ['حاسوب المختبر', 'Lab PC'], { who: 'belsam', sync: '20:03' }),
]
