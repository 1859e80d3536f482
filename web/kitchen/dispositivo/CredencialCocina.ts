import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { type PinProtegido, protegerPin, revelarPin } from '@/core/local/pinProtegido.ts'

/** What opens a kitchen's tablet without anybody signing in. */
export interface CredencialCocina {
  readonly company: string
  readonly branch: string
  /** The kitchen's code as the administration gave it out. */
  readonly codigo: string
}

/** The key of the restaurant, and one that serves while nobody knows yet whose restaurant the page is. */
const claves = () => [
  claveAlmacenamiento('kitchen-device', true),
  claveAlmacenamiento('kitchen-device-ultimo'),
]

/** The kept credential of a restaurant, or of any where `company` is null. Its code cannot be read from the storage. */
export async function leerCredencial(company: string | null): Promise<CredencialCocina | null> {
  for (const clave of claves()) {
    const credencial = await leer(clave)
    if (credencial && (company === null || credencial.company === company)) return credencial
  }
  return null
}

export async function guardarCredencial({ company, branch, codigo }: CredencialCocina): Promise<void> {
  try {
    const texto = JSON.stringify({ company, branch, codigo: await protegerPin(codigo) })
    for (const clave of claves()) recordar(clave, texto)
  } catch {
    // A code that cannot be encrypted is asked for again.
  }
}

export function borrarCredencial(): void {
  for (const clave of claves()) recordar(clave, null)
}

async function leer(clave: string): Promise<CredencialCocina | null> {
  try {
    const guardada = recordadoJson(clave) as Partial<{
      company: string
      branch: string
      codigo: PinProtegido
    }> | null
    if (!guardada?.company || !guardada.branch || !guardada.codigo) return null
    const codigo = await revelarPin(guardada.codigo)
    return codigo ? { company: guardada.company, branch: guardada.branch, codigo } : null
  } catch {
    return null
  }
}
