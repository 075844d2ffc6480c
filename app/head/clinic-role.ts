// The clinic page loads only what its role needs.
import { clinicRole } from '../assets/doctor/role.rules.ts'

const ENTRIES = { doc: 'clinic-doctor', sec: 'clinic-desk', tv: 'clinic-display' }

const entry = ENTRIES[clinicRole(new URLSearchParams(location.search))]
// Written rather than appended: only so does it run before the document counts as ready.
document.write(`<script type="module" src="pages/${entry}.js" blocking="render"></script>`)
