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
import { Button } from '@/ui/Button.tsx'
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
      return (
        <MarcoMensaje>
          <h1 className="text-2xl font-semibold text-balance">Sin conexión</h1>
          <p className="mt-3 mb-6 text-muted-foreground">
            Tu enlace todavía sirve. Revisa tu internet y no cierres esta página.
          </p>
          <Button size="lg" className="w-full" onClick={estado.repetir}>
            Intentar de nuevo
          </Button>
        </MarcoMensaje>
      )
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

interface PreguntaDeCuentaProps extends Pregunta {
  readonly alEntrar: () => void
  readonly alRechazar: () => void
}

function PreguntaDeCuenta({ correo, abierta, alEntrar, alRechazar }: PreguntaDeCuentaProps) {
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">¿Entrar con esta cuenta?</h1>
      <p className="mt-3 text-muted-foreground">
        El enlace que abriste es de <strong className="wrap-anywhere text-foreground">{correo}</strong>. Si no
        es tu correo, no entres: lo que hagas quedaría en la cuenta de alguien más.
      </p>
      {abierta && (
        <p className="mt-3 text-muted-foreground">
          Al entrar se cierra aquí la sesión de{' '}
          <strong className="wrap-anywhere text-foreground">{abierta}</strong>.
        </p>
      )}
      <div className="mt-6 grid gap-3">
        <Button size="lg" variant={abierta ? 'outline' : 'default'} onClick={alEntrar}>
          Entrar
        </Button>
        <Button
          size="lg"
          variant={abierta ? 'default' : 'outline'}
          className={abierta ? 'order-first' : ''}
          onClick={alRechazar}
        >
          {abierta ? 'Seguir como estaba' : 'No es mi cuenta'}
        </Button>
      </div>
    </MarcoMensaje>
  )
}
