import type { User } from '@supabase/supabase-js'

/** Whether this is the account of a kitchen's screen: beside it, in another window, people still have to sign in. */
export const esPantalla = (user: User | null): boolean => user?.email?.endsWith('@pantallas.invalid') === true
