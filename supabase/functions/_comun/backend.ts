import { createClient } from 'jsr:@supabase/supabase-js@2'

const url = Deno.env.get('SUPABASE_URL') ?? ''
const auth = { persistSession: false, autoRefreshToken: false }

/** Reads and writes with the rights of whoever called the function. */
export const comoQuienLlama = (peticion: Request) =>
  createClient(url, Deno.env.get('SUPABASE_ANON_KEY') ?? '', {
    auth,
    global: { headers: { Authorization: peticion.headers.get('authorization') ?? '' } },
  })

/** May do everything: ask for whom first. */
export const comoServicio = () => createClient(url, Deno.env.get('SUPABASE_SERVICE_ROLE_KEY') ?? '', { auth })
