import { revisar } from './revisiones.ts'

// The quick half of `npm test`, for somebody who is in the middle of a change.
const { falladas } = await revisar()
process.exitCode = falladas === 0 ? 0 : 1
