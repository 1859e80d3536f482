import { useCallback, useEffect, useState } from 'react'
import { cambiarLlegada } from '@/core/dominio/llegadaPorEnlace.ts'
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import {
  abrirConLlaves,
  type Llaves,
  type Revision,
  rechazarLlaves,
  revisarLlaves,
} from '@/core/sesion/enlace/abrirConLlaves.ts'
import { PreguntaDeCuenta } from '@/core/sesion/enlace/PreguntaDeCuenta.tsx'
import { SinRespuesta } from '@/core/sesion/enlace/SinRespuesta.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

interface EntrarPorEnlaceProps {
  readonly llaves: Llaves
  readonly alTerminar: () => void
}

type Pregunta = Extract<Revision, { tipo: 'inesperada' }>
type Estado =
  | { readonly tipo: 'deCliente' }
  | Pregunta
  | { readonly tipo: 'ocupada' }
  | { readonly tipo: 'sinRespuesta'; readonly repetir: () => void }

/** Stands before the page to which a link in a mail has led, until it is clear who is signed in there. */
export default function EntrarPorEnlace({ llaves, alTerminar }: EntrarPorEnlaceProps) {
  const [estado, setEstado] = useState<Estado>({ tipo: 'ocupada' })

  const abrir = useCallback(async () => {
    setEstado({ tipo: 'ocupada' })
    const resultado = await abrirConLlaves(llaves)
    if (resultado === 'sinRespuesta') return setEstado({ tipo: resultado, repetir: abrir })
    if (resultado === 'invalida') cambiarLlegada({ tipo: 'fallida' })
    alTerminar()
  }, [llaves, alTerminar])

  const revisar = useCallback(async () => {
    setEstado({ tipo: 'ocupada' })
    const revision = await revisarLlaves(llaves)
    switch (revision.tipo) {
      case 'esperada':
        return abrir()
      case 'deCliente':
        rechazarLlaves(llaves)
        return setEstado(revision)
      case 'inesperada':
        return setEstado(revision)
      case 'sinRespuesta':
        return setEstado({ tipo: revision.tipo, repetir: revisar })
      case 'invalida':
        cambiarLlegada({ tipo: 'fallida' })
        alTerminar()
    }
  }, [llaves, abrir, alTerminar])
  useEffect(() => void revisar(), [revisar])

  function rechazar() {
    rechazarLlaves(llaves)
    alTerminar()
  }

  switch (estado.tipo) {
    case 'ocupada':
      return <PaginaCargando />
    case 'sinRespuesta':
      return <SinRespuesta alRepetir={estado.repetir} />
    case 'deCliente':
      return (
        <MarcoMensaje>
          <h1 className="text-2xl font-semibold text-balance">Tu correo quedó confirmado</h1>
          <p className="mt-3 text-muted-foreground">
            Vuelve al sitio del restaurante y entra con tu correo y tu contraseña.
          </p>
        </MarcoMensaje>
      )
    case 'inesperada':
      return <PreguntaDeCuenta {...estado} alEntrar={abrir} alRechazar={rechazar} />
  }
}
