import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { soloDigitos } from '@/core/texto/telefono.ts'
import { enviarCodigoTelefono, verificarCodigoTelefono } from '@/site/cliente/verificarTelefono.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface TarjetaVerificarTelefonoProps {
  readonly telefono: string
  /** Reads the customer again once the number is proved. */
  readonly onListo: () => Promise<void>
}

const LARGO_CODIGO = 6

/** Lets a customer prove that his number is his. */
export function TarjetaVerificarTelefono({ telefono, onListo }: TarjetaVerificarTelefonoProps) {
  const [enviado, setEnviado] = useState(false)
  const [codigo, setCodigo] = useState('')
  const [curso, setCurso] = useState<'enviando' | 'verificando' | null>(null)

  async function hacer(paso: NonNullable<typeof curso>, tarea: () => Promise<void>): Promise<void> {
    setCurso(paso)
    try {
      await tarea()
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    } finally {
      setCurso(null)
    }
  }

  const enviar = () =>
    hacer('enviando', async () => {
      await enviarCodigoTelefono(telefono)
      avisar.exito('Te mandamos un código por SMS')
      setEnviado(true)
    })
  const verificar = () =>
    hacer('verificando', async () => {
      await verificarCodigoTelefono(telefono, codigo)
      avisar.exito('Listo, tu teléfono quedó verificado')
      await onListo()
    })

  return (
    <section className="sitio-tarjeta grid gap-4 border-dashed p-5 sm:p-6">
      <div>
        <h2 className="sitio-h text-xl">Verifica tu teléfono</h2>
        <p className="sitio-texto mt-1 text-pretty">
          Así vemos que el número {telefono} es tuyo: podrás ver todos tus pedidos y usar tu saldo.
        </p>
      </div>
      {enviado ? (
        <form
          className="grid gap-3"
          onSubmit={(evento) => {
            evento.preventDefault()
            void verificar()
          }}
        >
          <div className="flex gap-2">
            <Entrada
              inputMode="numeric"
              autoComplete="one-time-code"
              aria-label="Código de verificación"
              placeholder="Código de 6 dígitos"
              value={codigo}
              onChange={({ target }) => setCodigo(soloDigitos(target.value).slice(0, LARGO_CODIGO))}
            />
            <Button
              type="submit"
              ocupado={curso === 'verificando'}
              disabled={curso !== null || codigo.length !== LARGO_CODIGO}
            >
              Verificar
            </Button>
          </div>
          <Button
            variant="link"
            className="min-h-11 justify-self-start px-0"
            ocupado={curso === 'enviando'}
            disabled={curso !== null}
            onClick={() => void enviar()}
          >
            Reenviar código
          </Button>
        </form>
      ) : (
        <Button variant="outline" ocupado={curso === 'enviando'} onClick={() => void enviar()}>
          Mandarme un código por SMS
        </Button>
      )}
    </section>
  )
}
