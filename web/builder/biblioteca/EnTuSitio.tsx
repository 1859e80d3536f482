import { Insignia } from '@/ui/Insignia.tsx'

/** On a picture or video that the site shows, or would with its draft. */
export function EnTuSitio() {
  return (
    <Insignia tono="marca" className="absolute top-2 left-2">
      En tu sitio
    </Insignia>
  )
}
