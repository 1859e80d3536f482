/*
 * Draws a notice from the title and message it is given, with the company's icon and name, and
 * sample text while either is empty. Its only state is the icon address that failed to load.
 */
import { useState } from 'react'
import { empresaActual, nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'

interface VistaPreviaProps {
  readonly titulo: string
  readonly mensaje: string
}

/** The notice as a phone shows it. */
export function VistaPrevia({ titulo, mensaje }: VistaPreviaProps) {
  const { favicon_url, logo_url } = empresaActual()?.branding ?? {}
  // With || an empty address is passed over as well as a missing one.
  const icono = urlArchivo(favicon_url || logo_url || '/favicon.svg')
  // Keeping the address rather than a flag lets a different icon be tried after one has failed.
  const [falla, setFalla] = useState<string | null>(null)
  return (
    <div className="rounded-2xl bg-muted p-3">
      <div className="flex items-start gap-3 rounded-2xl bg-card p-3.5 text-sm shadow-md">
        {falla !== icono && (
          <img
            src={icono}
            alt=""
            onError={() => setFalla(icono)}
            className="size-10 shrink-0 rounded-lg bg-white object-contain"
          />
        )}
        <div className="min-w-0 flex-1">
          <p className="font-semibold break-words">{titulo || 'Título de la promoción'}</p>
          <p className="break-words whitespace-pre-line">
            {mensaje || 'Aquí aparece el mensaje que verá el cliente.'}
          </p>
          <p className="mt-1 text-xs text-muted-foreground">{nombreEmpresa('Tu restaurante')} · ahora</p>
        </div>
      </div>
    </div>
  )
}
