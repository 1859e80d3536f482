/** Why the server's own PostgreSQL does not run; each asks something else of the person. */
export type MotivoDeMotor = 'sinBinarios' | 'discoLleno' | 'sinPermiso' | 'otraVersion' | 'danada' | 'otro'

export class ErrorDeMotor extends Error {
  readonly motivo: MotivoDeMotor
  constructor(motivo: MotivoDeMotor, detalle: string) {
    super(detalle)
    this.motivo = motivo
  }
}

/** Looked for in this order: a full disk, for one, also leaves files that look damaged. */
const senales: readonly (readonly [RegExp, MotivoDeMotor])[] = [
  [/No space left on device|Disk quota exceeded/, 'discoLleno'],
  [/Permission denied|Read-only file system|Operation not permitted|has wrong ownership/, 'sinPermiso'],
  [/initialized by PostgreSQL version/, 'otraVersion'],
  [/checkpoint record|could not .*(No such file|read \d+ of)|is not a valid data directory/s, 'danada'],
  [
    /could not load|WAL directory|corrupt|invalid (data|page)|incorrect checksum|incompatible with server/,
    'danada',
  ],
]

/** Reads from what PostgreSQL said before it ended why it did. */
export function leerFallo(registro: string): ErrorDeMotor {
  const motivo = senales.find(([senal]) => senal.test(registro))?.[1] ?? 'otro'
  const dicho =
    registro.match(/(?:FATAL|PANIC|error):\s*(.+)/)?.[1] ?? registro.trim().replaceAll(/\s+/g, ' ')
  return new ErrorDeMotor(motivo, dicho.slice(0, 300))
}
