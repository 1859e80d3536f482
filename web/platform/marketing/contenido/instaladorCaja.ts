/*
 * Turns what the build noted about the till's installer into a download path and a size, and holds
 * the texts on its advantages and installation. The setting is read once, as the module loads; an
 * unset or empty one becomes null, and so do both values derived from it.
 */
import { type LucideIcon, MonitorSmartphone, Printer, WifiOff } from 'lucide-react'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

interface InstaladorCaja {
  readonly version: string
  readonly archivo: string
  readonly bytes: number
  readonly sha256: string
}

/** As the build found it (`tools/instaladorPublicado.ts`); null while the platform offers none. */
export const INSTALADOR_CAJA: InstaladorCaja | null = JSON.parse(
  import.meta.env.VITE_INSTALADOR_CAJA || 'null',
)

/**
 * `&&` passes the null on, so there is never a path without a file.
 */
export const URL_INSTALADOR = INSTALADOR_CAJA && `/descargas/${INSTALADOR_CAJA.archivo}`

/**
 * Divides by 1024 × 1024 and rounds to whole units: 125,116,243 bytes give 119.
 */
export const MB_INSTALADOR = INSTALADOR_CAJA && Math.round(INSTALADOR_CAJA.bytes / 1_048_576)

interface VentajaCaja {
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string
}

export const VENTAJAS_CAJA: readonly VentajaCaja[] = [
  {
    icono: Printer,
    titulo: 'Imprime directo',
    texto: 'Tickets y comandas a tus impresoras térmicas USB o Wi-Fi, sin instalar programas extra.',
  },
  {
    icono: MonitorSmartphone,
    titulo: 'Encuentra tus comanderas',
    texto: 'Busca las impresoras en tu red y las vuelve a encontrar cuando cambia su dirección IP.',
  },
  {
    icono: WifiOff,
    titulo: 'Sigue sin internet',
    texto: 'Si se va el internet, la caja sigue cobrando y se pone al corriente cuando vuelve.',
  },
]

/**
 * In the order in which they are done; the example address takes its ending from `dominioRaiz()`.
 */
export const PASOS_INSTALACION: readonly string[] = [
  'Descarga el instalador en la computadora de la caja.',
  'Ábrelo. Si Windows muestra "Windows protegió su PC", elige "Más información" y luego "Ejecutar de todas formas".',
  `Abre Tavrix Caja y escribe la dirección de tu restaurante (por ejemplo, turestaurante.${dominioRaiz()}).`,
  'Inicia sesión y elige tus impresoras en Caja, al cobrar una cuenta, o en Áreas de preparación.',
]
