import { createClient } from 'jsr:@supabase/supabase-js@2'
import { casaEnCurso, direccionEnCurso } from './servir.ts'

const url = Deno.env.get('SUPABASE_URL') ?? ''
const auth = { persistSession: false, autoRefreshToken: false }

/** A key of the project. Newer ones of the hosted service keep theirs by name in a list. */
function llaveDe(lista: string, sola: string): string {
  const llaves = JSON.parse(Deno.env.get(lista) ?? '{}') as { readonly default?: string }
  return llaves.default ?? Deno.env.get(sola) ?? ''
}

/** Reads and writes with the rights of whoever called the function. */
export const comoQuienLlama = (peticion: Request) =>
  createClient(url, llaveDe('SUPABASE_PUBLISHABLE_KEYS', 'SUPABASE_ANON_KEY'), {
    auth,
    global: { headers: { Authorization: peticion.headers.get('authorization') ?? '' } },
  })

/**
 * A client that may do everything: find out first who asks. The database hears for which restaurant the work is done, and
 * from which address it comes: all functions share a few places there, and a hundred slow questions, by one visitor or
 * about one restaurant, would keep them from every other's kitchen.
 */
export const comoServicio = () =>
  createClient(url, llaveDe('SUPABASE_SECRET_KEYS', 'SUPABASE_SERVICE_ROLE_KEY'), {
    auth,
    global: {
      headers: {
        'x-forwarded-for': direccionEnCurso(),
        // By this one the hosted service counts sign-ins.
        'sb-forwarded-for': direccionEnCurso(),
        'x-tavrix-casa': casaEnCurso(),
      },
    },
  })

/** Whose token this is; null for none, and for one whose session has ended. */
export async function usuarioDe(token: string | null): Promise<string | null> {
  if (!token) return null
  const { data } = await comoServicio().auth.getUser(token)
  return data.user?.id ?? null
}
