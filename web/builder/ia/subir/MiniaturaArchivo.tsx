import { FileText } from 'lucide-react'
import { MIME_PDF } from '@/builder/archivos/validarArchivo.ts'

interface MiniaturaArchivoProps {
  readonly url: string | null | undefined
  readonly mime: string
  readonly nombre: string
}

/** A file as a small tile: what it shows, or else what it is called. */
export function MiniaturaArchivo({ url, mime, nombre }: MiniaturaArchivoProps) {
  if (url && mime !== MIME_PDF)
    return <img src={url} alt={nombre} loading="lazy" className="size-full object-cover" />
  return (
    <span className="grid size-full place-content-center justify-items-center gap-1 p-2 text-center text-xs text-muted-foreground">
      <FileText aria-hidden className="size-6" strokeWidth={1.75} />
      <span className="line-clamp-2 wrap-anywhere">{nombre}</span>
    </span>
  )
}
