import { Images } from 'lucide-react'
import { useState } from 'react'
import { DialogoTusFotos } from '@/builder/fotos/DialogoTusFotos.tsx'
import { fotoVisible } from '@/builder/fotos/fotoVisible.ts'
import { FOTOS_ACEPTADAS, useSubirFotoSitio } from '@/builder/fotos/useSubirFotoSitio.ts'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { Button } from '@/ui/Button.tsx'

interface CampoFotoProps {
  readonly companyId: string
  readonly valor: unknown
  /** May be called long after the photo was chosen: it must change nothing but this photo. */
  readonly onElegir: (url: string | undefined) => void
  readonly etiqueta?: string
  /** Names the field, which then shows an upload that began before it was here. */
  readonly lugar?: string
}

/** A photo of the site: uploaded, or chosen among those that are there. */
export function CampoFoto({ companyId, valor, onElegir, etiqueta = 'Foto', lugar }: CampoFotoProps) {
  const [eligiendo, setEligiendo] = useState(false)
  const { subiendo, subir } = useSubirFotoSitio(companyId, onElegir, lugar)
  return (
    <>
      <CampoImagen
        etiqueta={etiqueta}
        valor={fotoVisible(valor)}
        ancha
        vacio="Sin foto"
        subir="Subir foto"
        cambiar="Subir foto"
        quitar="Quitar"
        accept={FOTOS_ACEPTADAS}
        ocupado={subiendo && 'Optimizando…'}
        onElegir={subir}
        onQuitar={() => onElegir(undefined)}
        ayuda="La optimizamos en 3 tamaños (celular, tableta y computadora) para que cargue rápido."
      >
        <Button variant="outline" className="grow" disabled={subiendo} onClick={() => setEligiendo(true)}>
          <Images aria-hidden />
          Mis fotos
        </Button>
      </CampoImagen>
      <DialogoTusFotos
        companyId={companyId}
        abierto={eligiendo}
        onCerrar={() => setEligiendo(false)}
        onElegir={([url]) => {
          onElegir(url)
          setEligiendo(false)
        }}
      />
    </>
  )
}
