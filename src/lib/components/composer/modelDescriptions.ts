/*
 * Maps model ids to their one-line descriptions and looks them up. The messages are stored as
 * functions and called only in `descriptionFor`, so the text is made at each lookup and not when
 * the module loads. `filterModels` searches this text, which makes the wording part of what a
 * search finds.
 */
import { m } from '$messages';

/**
 * The key must equal the model's id exactly; there is no fallback from one version to another. An
 * id that isn't listed yields an empty string, which a search for any actual word passes over. The
 * lookup asks for own keys, so an id such as `toString` doesn't reach an inherited function.
 */
export const MODEL_DESCRIPTIONS: Record<string, () => string> = {
  'anthropic-fable-5.2': m.model_desc_anthropic_fable_5_2,
  'anthropic-fable-5.1': m.model_desc_anthropic_fable_5_1,
  'anthropic-fable-5': m.model_desc_anthropic_fable_5,
  'anthropic-opus-5.5': m.model_desc_anthropic_opus_5_5,
  'anthropic-opus-5': m.model_desc_anthropic_opus_5,
  'anthropic-opus-4.8': m.model_desc_anthropic_opus_4_8,
  'anthropic-opus-4.7': m.model_desc_anthropic_opus_4_7,
  'anthropic-opus-4.6': m.model_desc_anthropic_opus_4_6,
  'anthropic-sonnet-5.5': m.model_desc_anthropic_sonnet_5_5,
  'anthropic-sonnet-5': m.model_desc_anthropic_sonnet_5,
  'openai-gpt-5.4': m.model_desc_openai_gpt_5_4,
  'openai-gpt-5.5': m.model_desc_openai_gpt_5_5,
  'openai-gpt-5.5-pro': m.model_desc_openai_gpt_5_5_pro,
  'openai-gpt-5.6-sol': m.model_desc_openai_gpt_5_6,
  'openai-gpt-5.6-terra': m.model_desc_openai_gpt_5_6_terra,
  'openai-gpt-5.6-luna': m.model_desc_openai_gpt_5_6_luna,
  'openai-gpt-6-astra': m.model_desc_openai_gpt_6_astra,
  'openai-gpt-6.1-sol': m.model_desc_openai_gpt_6_sol,
  'openai-gpt-6-sol': m.model_desc_openai_gpt_6_sol,
  'openai-gpt-6-luna': m.model_desc_openai_gpt_6_luna,
  'openrouter-kimi-k3': m.model_desc_openrouter_kimi_k3,
  'openrouter-glm-5.2': m.model_desc_openrouter_glm_5_2,
  'openrouter-deepseek-v4-pro': m.model_desc_openrouter_deepseek_v4_pro,
  'openrouter-deepseek-v4-flash': m.model_desc_openrouter_deepseek_v4_flash,
  'openrouter-gemini-3.8-flash': m.model_desc_openrouter_gemini_3_8_flash,
  'openrouter-gemini-4-argon': m.model_desc_openrouter_gemini_4_argon,
  'google-gemini-3.8-flash': m.model_desc_google_gemini_3_8_flash,
  'google-gemini-4-argon': m.model_desc_google_gemini_4_argon
};

/** One line, or nothing for a model that nobody has described. */
export const descriptionFor = (modelId: string): string =>
  Object.hasOwn(MODEL_DESCRIPTIONS, modelId) ? MODEL_DESCRIPTIONS[modelId]() : '';
