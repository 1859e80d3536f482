import { Camera } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoCamaraProps {
  /** `enVivo`: it was taken here, at this moment. A phone's own picker may give any old photo. */
  readonly onFoto: (foto: File, enVivo: boolean) => void
  readonly onCerrar: () => void
}

/** Takes a photo with the camera there and then; without one any photo can be chosen, which counts as no more than that. */
export function DialogoCamara({ onFoto, onCerrar }: DialogoCamaraProps) {
  const [estado, setEstado] = useState<'abriendo' | 'lista' | 'sinCamara'>('abriendo')
  const video = useRef<HTMLVideoElement>(null)

  useEffect(() => {
    let cerrada = false
    let flujo: MediaStream | undefined
    const apagar = () => flujo?.getTracks().forEach((pista) => void pista.stop())
    abrirCamara().then(
      (abierto) => {
        flujo = abierto
        // Allowed only after the dialog was closed: its light would stay on.
        if (cerrada) apagar()
        else if (video.current) video.current.srcObject = abierto
      },
      () => cerrada || setEstado('sinCamara'),
    )
    return () => {
      cerrada = true
      apagar()
    }
  }, [])

  async function tomar(): Promise<void> {
    const cuadro = video.current
    if (!cuadro) return
    const lienzo = document.createElement('canvas')
    lienzo.width = cuadro.videoWidth
    lienzo.height = cuadro.videoHeight
    lienzo.getContext('2d')?.drawImage(cuadro, 0, 0)
    const blob = await new Promise<Blob | null>((dar) => lienzo.toBlob(dar, 'image/jpeg', 0.9))
    onFoto(new File(blob ? [blob] : [], 'foto.jpg', { type: 'image/jpeg' }), true)
    onCerrar()
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Foto del momento"
      pie={
        estado === 'sinCamara' ? (
          <BotonArchivo
            nombre="Foto de la tarea"
            accept="image/*"
            capture="environment"
            size="lg"
            onElegir={([elegida]) => {
              onFoto(elegida, false)
              onCerrar()
            }}
          >
            Elegir foto
          </BotonArchivo>
        ) : (
          <Button
            size="lg"
            disabled={estado !== 'lista'}
            onClick={() => void tomar()}
            className="w-full sm:w-auto"
          >
            <Camera aria-hidden />
            Tomar
          </Button>
        )
      }
    >
      {estado === 'sinCamara' ? (
        <p className="text-pretty">
          No se pudo abrir la cámara. Revisa el permiso del navegador, o elige una foto: quien revise verá que
          no se tomó en el momento.
        </p>
      ) : (
        <video
          ref={video}
          aria-label="Cámara"
          autoPlay
          muted
          playsInline
          onPlaying={() => setEstado('lista')}
          className="aspect-3/4 max-h-[60dvh] w-full rounded-xl bg-black object-contain sm:aspect-video"
        />
      )}
    </Dialogo>
  )
}

/** The rear one where there are two. Pages without https have none. */
const abrirCamara = async (): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
  })
