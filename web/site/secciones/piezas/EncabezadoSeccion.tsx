/*
 * Stacks the texts that it is given and leaves no element behind for a missing or empty one; with
 * none of the three it draws nothing. The ornament needs both a title and centring, while the
 * kicker's line belongs to the uncentred form.
 */
import { unirClases } from '@/ui/unirClases.ts'

interface EncabezadoSeccionProps {
  readonly kicker?: string | undefined
  readonly titulo?: string | undefined
  readonly subtitulo?: string | undefined
  readonly centrado?: boolean
}

/** How a section introduces itself. */
export function EncabezadoSeccion({ kicker, titulo, subtitulo, centrado = false }: EncabezadoSeccionProps) {
  if (!kicker && !titulo && !subtitulo) return null
  return (
    <div className={unirClases('max-w-2xl', centrado && 'mx-auto text-center')}>
      {kicker && (
        <p className={unirClases('sitio-kicker mb-3', !centrado && 'sitio-kicker-linea')}>{kicker}</p>
      )}
      {titulo && <h2 className="sitio-h sitio-h-seccion">{titulo}</h2>}
      {titulo && centrado && <span className="sitio-adorno" aria-hidden />}
      {subtitulo && <p className="sitio-texto mt-4 text-lg text-pretty">{subtitulo}</p>}
    </div>
  )
}
