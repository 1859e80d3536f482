/*
 * Puts a button inside a password input that switches it between hidden and readable text. The
 * caller's props are spread first, so the type, the spelling settings and the styles set here win
 * over them. The button has its own type, since without one it would submit the form around it.
 */
import { clsx } from 'clsx'
import { Eye, EyeOff } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { ESTILO_CAMPO } from '@/platform/signup/estiloCampo.ts'

/** A password, hidden until the person asks to see it. */
export function EntradaClave(props: Omit<ComponentProps<'input'>, 'type' | 'className'>) {
  const [visible, setVisible] = useState(false)
  // The icon shows what a press will do: the crossed eye while the text is readable.
  const Icono = visible ? EyeOff : Eye
  return (
    <div className="relative">
      <input
        {...props}
        type={visible ? 'text' : 'password'}
        autoCapitalize="none"
        spellCheck={false}
        className={clsx(ESTILO_CAMPO, 'pr-12')}
      />
      <button
        type="button"
        aria-label={visible ? 'Ocultar contraseña' : 'Mostrar contraseña'}
        aria-pressed={visible}
        onClick={() => setVisible(!visible)}
        className="absolute inset-y-0 right-0 grid w-12 place-items-center rounded-lg text-muted-foreground hover:text-foreground"
      >
        <Icono className="size-5" aria-hidden />
      </button>
    </div>
  )
}
