import { isAuthError } from '@supabase/supabase-js'
import { type SubmitEvent, useState } from 'react'
import { Link, useLocation } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { ReenviarConfirmacion } from '@/core/sesion/entrada/ReenviarConfirmacion.tsx'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { CampoClave } from '@/ordering/cuenta/CampoClave.tsx'
import { CampoTelefono } from '@/ordering/cuenta/CampoTelefono.tsx'
import { entrarConTelefono } from '@/ordering/cuenta/entrarConTelefono.ts'
import { FaltaConfirmar } from '@/ordering/cuenta/FaltaConfirmar.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

async function entrarConCorreo(email: string, password: string): Promise<void> {
  const { error } = await clienteBackend.auth.signInWithPassword({ email, password })
  if (isAuthError(error) && error.code === 'email_not_confirmed') throw new FaltaConfirmar(email)
  if (error) throw error
}

/** Signs a customer in, by number or by address. The page moves on once he is. */
export function FormularioEntrar() {
  // Whoever has just been told that his address has an account finds it filled in.
  const yaEscrito: unknown = useLocation().state?.correo
  const [conCorreo, setConCorreo] = useState(typeof yaEscrito === 'string')
  const [correo, setCorreo] = useState(typeof yaEscrito === 'string' ? yaEscrito : '')
  const [telefono, setTelefono] = useState('')
  const [clave, setClave] = useState('')
  const [falta, setFalta] = useState<FaltaConfirmar | null>(null)

  const [ocupado, entrar] = useTarea(async (evento: SubmitEvent) => {
    evento.preventDefault()
    setFalta(null)
    try {
      await (conCorreo
        ? entrarConCorreo(correo.trim(), clave)
        : entrarConTelefono(telefonoDiezDigitos(telefono), clave))
      avisar.exito('¡Bienvenido de vuelta!')
    } catch (causa) {
      if (causa instanceof FaltaConfirmar) return setFalta(causa)
      avisar.error('No se pudo iniciar sesión', {
        descripcion: mensajeDeError(causa, 'Inténtalo de nuevo.'),
        sobre: 'cuenta',
      })
    }
  })

  return (
    <form onSubmit={entrar} className="grid gap-5">
      {conCorreo ? (
        <Campo etiqueta="Correo electrónico">
          <Entrada
            name="correo"
            type="email"
            required
            autoComplete="email"
            placeholder="nombre@correo.com"
            value={correo}
            onChange={({ target }) => setCorreo(target.value)}
          />
        </Campo>
      ) : (
        <CampoTelefono
          name="telefono"
          etiqueta="Celular"
          value={telefono}
          onChange={({ target }) => setTelefono(target.value)}
        />
      )}
      <CampoClave
        name="clave"
        autoComplete="current-password"
        value={clave}
        onChange={({ target }) => setClave(target.value)}
      />
      <div className="-my-3 flex flex-wrap justify-between gap-x-4">
        <Button variant="link" className="min-h-11 px-0" onClick={() => setConCorreo(!conCorreo)}>
          {conCorreo ? 'Entrar con mi celular' : 'Entrar con correo'}
        </Button>
        <Button asChild variant="link" className="min-h-11 px-0">
          <Link to="/restablecer">¿Olvidaste tu contraseña?</Link>
        </Button>
      </div>
      <MensajeDeFormulario texto={falta?.message ?? null}>
        {falta && <ReenviarConfirmacion key={falta.correo} correo={falta.correo} vuelta="/" />}
      </MensajeDeFormulario>
      <Button type="submit" size="lg" ocupado={ocupado}>
        Entrar
      </Button>
    </form>
  )
}
